import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

// A web page over the window, with the way back out of it.
Panel {
    id: view

    property url url // another one is loaded in place
    readonly property var content: page.item // a WebContent, once it is loaded
    readonly property string title: content ? content.title : ""

    signal closed

    component ToolButton: Button {
        look: Button.Icon
        borderWidth: 0
        color: Theme.accent
        symbolSize: 18
    }

    ColumnLayout {
        anchors.fill: parent
        spacing: 0

        RowLayout {
            Layout.fillWidth: true
            Layout.preferredHeight: 52
            Layout.leftMargin: Theme.padding
            Layout.rightMargin: Theme.padding
            spacing: Theme.spacing

            ToolButton {
                symbol: "xmark"
                Accessible.name: qsTr("Close")
                onClicked: view.closed()
            }
            ToolButton {
                symbol: "chevron.left"
                enabled: view.content !== null && view.content.canGoBack
                Accessible.name: qsTr("Back")
                onClicked: view.content.goBack()
            }
            ToolButton {
                symbol: "chevron.right"
                enabled: view.content !== null && view.content.canGoForward
                Accessible.name: qsTr("Forward")
                onClicked: view.content.goForward()
            }
            Label {
                Layout.fillWidth: true
                text: view.title
                type: Type.Headline
                weight: Font.Normal
                elide: Text.ElideRight
                horizontalAlignment: Text.AlignHCenter
            }
            Logo {
                Layout.preferredHeight: 18
                Layout.preferredWidth: 18 * implicitWidth / implicitHeight
                TapHandler { onTapped: view.closed() }
            }
        }

        // A file of its own: the web engine is loaded with the first page that anybody opens.
        Loader {
            id: page
            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.margins: Theme.mediumRadius
            Layout.topMargin: 0
            focus: true
            source: "WebContent.qml"
            onLoaded: item.address = Qt.binding(() => view.url)
        }
    }

    Spinner { // the page itself tells when its server is silent
        anchors.centerIn: parent
        visible: view.title === "" && (view.content === null || (view.content.loading && view.content.loadProgress > 0))
    }
}

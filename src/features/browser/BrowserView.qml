pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Browser
import Tindrel.Services
import Tindrel.Ui

// The web in tabs: their strip above, the page of the active one below.
Item {
    id: page

    readonly property var webView: WebEngine.activeView
    readonly property bool isAtStart: !(webView?.canGoBack ?? false)
    readonly property bool canGoBack: !isAtStart || WebEngine.leadsBack

    function goBack() {
        if (!isAtStart)
            webView.goBack();
        else if (canGoBack)
            Router.goBack();
    }
    function openBlankTab() {
        WebEngine.newTab();
        strip.focusAddress();
    }

    component BarButton: Button {
        look: Button.Icon
        borderWidth: 0
        color: Theme.accent
        padding: 6
        symbolSize: 20
    }

    MouseArea { // the buttons for the tab's own history
        anchors.fill: parent
        acceptedButtons: Qt.BackButton | Qt.ForwardButton
        onClicked: event => event.button === Qt.BackButton ? page.goBack() : page.webView?.goForward()
    }
    ColumnLayout {
        anchors.fill: parent
        spacing: 0

        RowLayout {
            Layout.fillWidth: true
            Layout.leftMargin: Theme.padding
            Layout.rightMargin: Theme.padding
            Layout.topMargin: 6
            Layout.bottomMargin: 6
            spacing: Theme.spacing

            BarButton {
                symbol: "circle.circle"
                Accessible.name: qsTr("Home")
                onClicked: Router.open("explore/video")
            }
            BarButton {
                symbol: "chevron.left"
                enabled: page.canGoBack
                Accessible.name: qsTr("Back")
                onClicked: page.goBack()
            }
            BarButton {
                symbol: "chevron.right"
                enabled: page.webView?.canGoForward ?? false
                Accessible.name: qsTr("Forward")
                onClicked: page.webView.goForward()
            }
            TabStrip {
                id: strip
                Layout.fillWidth: true
            }
            BarButton {
                symbol: "plus.circle"
                color: Theme.secondary
                Accessible.name: qsTr("New tab")
                onClicked: page.openBlankTab()
            }
            Button {
                look: Button.Lowkey
                Accessible.name: qsTr("Open the command palette")
                onClicked: Presenter.paletteOpen = true
                contentItem: Item {
                    implicitWidth: mark.width
                    implicitHeight: mark.height

                    Logo {
                        id: mark
                        height: 16
                    }
                }
            }
        }
        Item {
            id: room

            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.leftMargin: Theme.mediumRadius
            Layout.rightMargin: Theme.mediumRadius
            Layout.bottomMargin: Theme.mediumRadius
        }
    }

    BrowserKeys {
        webView: page.webView
        canGoBack: page.canGoBack
        onNewTab: page.openBlankTab()
        onGoBack: page.goBack()
    }

    Binding {
        target: WebViews
        property: "width"
        value: room.width
    }
    Binding {
        target: WebViews
        property: "height"
        value: room.height
    }
    Component.onCompleted: WebViews.parent = room
    Component.onDestruction: WebViews.parent = null
}

import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

// A line over the lower edge of a web page, which stays in sight and in use. Nothing moves in it: a window that draws
// without end holds up its pages.
Card {
    id: notice

    required property string text
    property bool offersRetry: false
    property string closeName: qsTr("Dismiss")
    signal retried
    signal closed

    anchors.horizontalCenter: parent.horizontalCenter
    anchors.bottom: parent.bottom
    anchors.bottomMargin: Theme.padding
    width: Math.min(line.implicitWidth, parent.width - 4 * Theme.padding) + 2 * Theme.padding
    height: line.implicitHeight + 2 * Theme.spacing
    z: 1 // over the page

    RowLayout {
        id: line

        anchors.fill: parent
        anchors.leftMargin: Theme.padding
        anchors.rightMargin: Theme.padding
        spacing: Theme.spacing

        Label {
            text: notice.text
            color: Theme.secondary
            elide: Text.ElideRight
            Layout.fillWidth: true
        }
        Button {
            visible: notice.offersRetry
            text: qsTr("Try Again")
            symbol: "arrow.clockwise"
            onClicked: notice.retried()
        }
        Button {
            look: Button.Icon
            borderWidth: 0
            symbol: "xmark"
            Accessible.name: notice.closeName
            onClicked: notice.closed()
        }
    }
}

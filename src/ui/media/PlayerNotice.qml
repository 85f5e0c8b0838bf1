import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

// Stands in a `PlayerView` whose film is on its way, did not come and may be asked for again, or plays elsewhere.
Panel {
    id: notice

    required property var player // the PlayerView
    readonly property bool failed: player.error !== ""

    visible: failed || player.isInWindow || (player.isLoading && !patience.running)
    implicitWidth: Math.min(message.implicitWidth + 2 * Theme.padding, player.width - 2 * Theme.padding)
    implicitHeight: message.implicitHeight + 2 * Theme.padding

    Timer { // a film that is there at once needs no notice
        id: patience
        interval: 300
        running: notice.player.isLoading
    }
    ColumnLayout {
        id: message
        anchors { fill: parent; margins: Theme.padding }
        spacing: Theme.spacing

        Spinner {
            visible: !notice.failed && !notice.player.isInWindow
            Layout.alignment: Qt.AlignHCenter
        }
        Label {
            text: notice.failed ? qsTr("This video could not be played.")
                  : notice.player.isInWindow ? qsTr("The video plays in a small window.") : qsTr("The video is on its way.")
            type: Type.Headline
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            Layout.fillWidth: true
        }
        Label {
            visible: notice.failed
            text: notice.player.error
            Accessible.role: Accessible.AlertMessage
            Accessible.name: text
            color: Theme.secondary
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            Layout.fillWidth: true
            Layout.maximumWidth: 420
        }
        Button {
            visible: notice.failed
            text: qsTr("Try Again")
            symbol: "arrow.clockwise"
            Layout.alignment: Qt.AlignHCenter
            onClicked: notice.player.fetch()
        }
    }
}

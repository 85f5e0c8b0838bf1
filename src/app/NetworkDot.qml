import QtQuick
import Tindrel.Services
import Tindrel.Ui

// Tells how the line to the service is.
Item {
    id: view

    readonly property string status: Heartbeat.status
    readonly property var colors: ({
        initializing: Qt.alpha(Theme.hierarchyLow, 0.24),
        connecting: Theme.accentBlue,
        connected: Theme.accentGreen,
        offline: Theme.accentRed
    })

    implicitWidth: 6
    implicitHeight: 6
    Accessible.role: Accessible.Graphic
    Accessible.name: qsTr("Network status: %1").arg(status)

    Glow {
        source: dot
        size: Glow.Small
    }
    Rectangle {
        id: dot

        anchors.fill: parent
        radius: width / 2
        color: view.colors[view.status] ?? view.colors.initializing
        Behavior on color { ColorMotion { curve: Motion.smooth } }
    }
    HelpTag {
        margin: 8
        text: view.Accessible.name
    }
}

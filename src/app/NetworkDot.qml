import QtQuick
import Tindrel.Services
import Tindrel.Ui

// Tells how the line to the service is.
Rectangle {
    readonly property string status: Heartbeat.status
    readonly property var colors: ({
        initializing: Qt.alpha(Theme.hierarchyLow, 0.24),
        connecting: Theme.accentBlue,
        connected: Theme.accentGreen,
        offline: Theme.accentRed
    })

    implicitWidth: 6
    implicitHeight: 6
    radius: 3
    color: colors[status] ?? colors.initializing
    Accessible.role: Accessible.Indicator
    Accessible.name: qsTr("Network status: %1").arg(status)

    Behavior on color { ColorMotion { curve: Motion.smooth } }

    HelpTag {
        margin: 8
        text: parent.Accessible.name
    }
}

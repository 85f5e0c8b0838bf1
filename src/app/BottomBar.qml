import QtQuick
import Tindrel.App
import Tindrel.Services
import Tindrel.Ui

// The tabs, and above them the modes of the current page.
Item {
    id: bar

    property bool fullWidth: false
    property bool usable: true // nothing lies over the page
    readonly property real inset: fullWidth ? 0 : 9

    Binding {
        target: PageMargins
        property: "bottom"
        value: Router.bottomBar ? column.height + 2 * bar.inset : 0
    }

    GradedBlur {
        anchors.bottom: parent.bottom
        width: parent.width
        height: 54
        direction: GradedBlur.BlurBottom
        opacity: 1 - column.hidden
        visible: column.visible
    }
    Column {
        id: column

        property real hidden: Router.bottomBar ? 0 : 1

        anchors.horizontalCenter: parent.horizontalCenter
        y: parent.height - (1 - hidden) * (height + bar.inset)
        width: bar.fullWidth ? parent.width : implicitWidth
        spacing: 6
        visible: hidden < 1
        enabled: bar.usable && Router.bottomBar

        Behavior on hidden { NumberMotion { curve: Motion.smooth } }

        ModeButtons {
            anchors.horizontalCenter: parent.horizontalCenter
        }
        Panel {
            anchors.horizontalCenter: parent.horizontalCenter
            width: bar.fullWidth ? parent.width : tabs.width + 12
            height: tabs.height + 12
            radius: bar.fullWidth ? 0 : Theme.mediumRadius
            border.width: 1
            border.color: Theme.line

            TabBar {
                id: tabs

                anchors.centerIn: parent
            }
        }
    }
}

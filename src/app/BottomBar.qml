import QtQuick
import Tindrel.App
import Tindrel.Services
import Tindrel.Ui

// The tabs, and above them the modes of the current page.
Item {
    id: bar

    readonly property bool fullWidth: fullWidthBars.value
    property bool usable: true // nothing lies over the page
    readonly property real inset: fullWidth ? 0 : 9

    StoredValue {
        id: fullWidthBars
        key: "full_width_bars"
    }
    Binding {
        target: PageMargins
        property: "bottom"
        value: Router.bottomBar ? column.height + 2 * bar.inset : 0
    }
    Binding {
        target: PageMargins
        property: "besideTabs"
        value: (bar.width - (Router.bottomBar ? Math.max(tabs.width, modes.visible ? modes.width : 0) : 0)) / 2
    }

    GradedBlur {
        anchors.bottom: parent.bottom
        width: parent.width
        height: 54
        direction: GradedBlur.BlurBottom
        opacity: 1 - column.hidden
        visible: column.visible && !bar.fullWidth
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
            id: modes

            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(implicitWidth, bar.width - 2 * Theme.padding)
        }
        Panel {
            anchors.horizontalCenter: parent.horizontalCenter
            width: bar.fullWidth ? parent.width : tabs.width + 12
            height: tabs.height + 12
            radius: bar.fullWidth ? 0 : Theme.mediumRadius
            color: bar.fullWidth && !Router.barBackground ? "transparent" : Theme.material
            border.width: bar.fullWidth ? 0 : 1
            border.color: Theme.line

            ClickShield {}
            Rectangle {
                width: parent.width
                height: 1
                visible: bar.fullWidth
                color: Theme.backgroundOn
            }

            TabBar {
                id: tabs

                anchors.centerIn: parent
            }
        }
    }
}

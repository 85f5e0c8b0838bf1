import QtQuick
import QtQuick.Layouts
import Tindrel.App
import Tindrel.Services
import Tindrel.Ui

// Back control and title, the word mark, and the way into the command palette.
Item {
    id: bar

    readonly property bool fullWidth: fullWidthBars.value
    property bool usable: true // nothing lies over the page
    property bool showsRouteTitle: false // beneath the word mark, where the page has a control that leads away
    readonly property bool titleInMiddle: showsRouteTitle
                                          && (Router.dismisses || Router.backward || Router.forwardBackward)
    readonly property real inset: fullWidth ? 0 : 9

    StoredValue {
        id: fullWidthBars
        key: "full_width_bars"
    }
    Binding {
        target: PageMargins
        property: "top"
        value: Router.topBar ? panel.height + 2 * bar.inset : 0
    }

    GradedBlur { // what scrolls beneath the bar fades out above it
        width: parent.width
        height: 67
        opacity: Router.topBar && Router.barBackground ? 1 : 0
        visible: opacity > 0 && !bar.fullWidth
        Behavior on opacity { NumberMotion { curve: Motion.smooth } }
    }
    Panel {
        id: panel

        x: bar.inset
        y: Router.topBar ? bar.inset : -height
        width: parent.width - 2 * bar.inset
        height: 44
        radius: bar.fullWidth ? 0 : Theme.mediumRadius
        color: Router.barBackground ? Theme.material : "transparent"
        visible: y > -height
        enabled: bar.usable && Router.topBar

        Behavior on y { NumberMotion { curve: Motion.smooth } }

        ClickShield {}
        Grain {
            visible: Router.barBackground
            radius: panel.radius
        }
        RowLayout {
            anchors.fill: parent
            anchors.leftMargin: bar.fullWidth ? Theme.padding : Theme.spacing
            anchors.rightMargin: anchors.leftMargin
            spacing: Theme.spacing

            BackControls {}
            ColumnLayout {
                visible: !bar.titleInMiddle
                spacing: 0
                Layout.fillWidth: true
                Layout.maximumWidth: (panel.width - logo.width) / 2 - 2 * Theme.padding - x
                Layout.leftMargin: Theme.spacing

                Label {
                    visible: text !== ""
                    text: Router.title
                    type: Type.Title3
                    design: Type.Serif
                    color: Theme.secondary
                    elide: Text.ElideRight
                    Layout.fillWidth: true
                }
                Label {
                    visible: text !== ""
                    text: Router.subtitle
                    type: bar.fullWidth ? Type.Subheadline : Type.Caption2
                    color: Theme.tertiary
                    elide: Text.ElideRight
                    Layout.fillWidth: true
                }
            }
            Item {
                Layout.fillWidth: true
            }
            NetworkDot {
                visible: !Router.hidesMenuButton
            }
            Button {
                visible: !Router.hidesMenuButton
                look: Button.Icon
                symbol: "magnifyingglass"
                Accessible.name: qsTr("Search and commands")
                onClicked: Presenter.paletteOpen = true
            }
        }

        Button {
            id: logo

            anchors.centerIn: parent
            look: Button.Lowkey
            Accessible.name: qsTr("Open the command palette")
            contentItem: Column {
                Logo {
                    anchors.horizontalCenter: parent.horizontalCenter
                    height: 20
                }
                RawBadge {
                    anchors.horizontalCenter: parent.horizontalCenter
                    visible: Presenter.raw
                }
                Label {
                    anchors.horizontalCenter: parent.horizontalCenter
                    visible: bar.titleInMiddle && text !== ""
                    text: Router.title + (Router.subtitle === "" ? "" : " · " + Router.subtitle)
                    type: Type.Caption2
                    design: Type.Serif
                    color: Theme.secondary
                }
            }
            onClicked: Presenter.paletteOpen = true
        }
    }
}

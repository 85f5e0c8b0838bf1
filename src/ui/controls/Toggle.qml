import QtQuick
import QtQuick.Templates as T
import Tindrel.Ui

// A switch with its name in front; the switch itself stands at the far end.
T.Switch {
    id: toggle

    implicitWidth: implicitContentWidth + leftPadding + rightPadding
    implicitHeight: Math.max(implicitContentHeight, track.height) + topPadding + bottomPadding
    spacing: 12
    rightPadding: track.width + (text === "" ? 0 : spacing)
    font: Type.font(Type.Body)
    hoverEnabled: true
    focusPolicy: Qt.TabFocus
    opacity: enabled || !(parent?.enabled ?? true) ? 1 : 0.42
    Accessible.name: text
    Accessible.onPressAction: {
        toggle.toggle();
        toggle.toggled();
    }
    onHoveredChanged: Activity.noticed()
    onPressedChanged: Activity.noticed()

    contentItem: Text {
        text: toggle.text
        textFormat: Text.PlainText
        font: toggle.font
        color: Theme.primary
        verticalAlignment: Text.AlignVCenter
        elide: Text.ElideRight
    }

    indicator: Rectangle {
        id: track
        x: toggle.width - width
        anchors.verticalCenter: parent.verticalCenter
        width: 38
        height: 22
        radius: height / 2
        color: toggle.checked ? Theme.accent : Theme.lightGray
        Behavior on color { ColorMotion { curve: Motion.smooth } }

        Rectangle {
            x: 2 + toggle.visualPosition * (track.width - width - 4)
            y: 2
            width: 18
            height: 18
            radius: 9
            color: "#ffffff"
            Behavior on x {
                enabled: !toggle.pressed
                NumberMotion { curve: Motion.smooth }
            }
        }
        FocusRing {
            control: toggle
            radius: track.radius + 3
        }
    }
}

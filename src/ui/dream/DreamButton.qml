import QtQuick
import Tindrel.Ui

// Buttons that lean back when they are pressed.
Button {
    id: button

    enum Shape { Cell, Circle, Colored, Neutral }
    enum FontStyle { LargeTitle, Title, Bold, BoldBody, Body }

    property int shape: DreamButton.Neutral
    property int fontStyle: DreamButton.Body
    property color foregroundColor: shape === DreamButton.Neutral ? "#ffffff" : Theme.primary // of the ground
    readonly property bool raised: shape === DreamButton.Colored || shape === DreamButton.Neutral
    readonly property bool cell: shape === DreamButton.Cell

    look: Button.Lowkey
    color: shape === DreamButton.Neutral ? "#000000" : shape === DreamButton.Circle ? Theme.background : Theme.primary
    fill: cell ? (down ? Theme.cellTint : "transparent") : raised && down ? saturated(foregroundColor) : foregroundColor
    padding: shape === DreamButton.Circle ? 14 : 10
    horizontalPadding: padding
    radius: shape === DreamButton.Circle ? height / 2 : Theme.mediumRadius
    pressedScale: cell ? 0.98 : raised ? 0.95 : 1

    font: Type.font([Type.LargeTitle, Type.Title, Type.Headline, Type.Body, Type.Body][fontStyle], Type.Sans,
                    fontStyle === DreamButton.Bold || fontStyle === DreamButton.BoldBody ? Font.Bold : Type.StyleWeight)

    function saturated(color: color): color {
        return Qt.hsla(color.hslHue, Math.min(1, 1.4 * color.hslSaturation), color.hslLightness, color.a);
    }

    transform: Rotation {
        origin.x: button.width / 2
        origin.y: button.height / 2
        axis { x: 1; y: 0; z: 0 }
        angle: !button.down ? 0 : button.cell ? 1 : button.raised ? 8 : 0
        Behavior on angle { NumberAnimation { duration: button.cell ? 200 : 50; easing.type: Easing.OutQuad } }
    }

    NeumorphicShadow {
        visible: button.raised && !Theme.dark
        radius: button.radius
    }
}

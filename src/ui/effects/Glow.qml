import QtQuick
import Tindrel.Ui

// A soft glow in an item's own colours, or in one of your choice, to be laid behind it:
// Glow { source: dot; size: Glow.Small }
ShaderEffect {
    id: glow

    enum Size { Small, Medium, Large }

    required property Item source
    property int size: Glow.Medium
    property real radius: [2, 4, 8][size]
    property real strength: [0.9, 0.5, 0.9][size]
    property point offset: Qt.point(0, size === Glow.Small ? 1 : 3)
    property color color: "transparent" // the glow is a plate of this colour
    property real cornerRadius: 0 // of the plate
    readonly property real reach: 3 * radius
    readonly property size pixels: Qt.size(width, height)
    readonly property ShaderEffectSource picture: ShaderEffectSource {
        sourceItem: glow.color.a > 0 ? plate : glow.source
        sourceRect: Qt.rect(-glow.reach, -glow.reach, glow.width, glow.height)
    }

    x: source.x - reach + offset.x
    y: source.y - reach + offset.y
    z: source.z - 1
    width: source.width + 2 * reach
    height: source.height + 2 * reach
    scale: Theme.dark ? 1 + radius / 400 : 1
    opacity: Theme.dark ? strength * 0.5 : strength
    visible: GraphicsInfo.api !== GraphicsInfo.Software
    fragmentShader: Qt.resolvedUrl("effects/glow.frag.qsb")

    Rectangle {
        id: plate
        width: glow.source.width
        height: glow.source.height
        visible: false
        radius: glow.cornerRadius
        color: glow.color
    }
}

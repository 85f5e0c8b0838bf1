import QtQuick

// Blurs an item the more, the more opaque the mask is: layer.effect: MaskedBlur { mask: fog }, with a mask of the
// item's size that has a layer of its own and is not visible.
ShaderEffect {
    property var source
    property Item mask
    property real radius: 12
    readonly property size size: Qt.size(width, height)

    fragmentShader: Qt.resolvedUrl("effects/masked_blur.frag.qsb")
}

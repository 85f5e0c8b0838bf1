import QtQuick

// Shows an item except where the mask is opaque: layer.effect: ReverseMask { mask: holes }, with a mask of the item's
// size that has a layer of its own and is not visible.
ShaderEffect {
    property var source
    property Item mask

    fragmentShader: Qt.resolvedUrl("effects/reverse_mask.frag.qsb")
}

import QtQuick

// Blurs an item's own content more and more along a direction: layer.effect: VariableBlur { radius: 12 }
ShaderEffect {
    enum Direction { Down, Up, Right, Left }

    property var source
    property real radius: 12
    property real offset: 0 // where the blur begins, as a share of the way
    property real interpolation: 1 // over which share of the way it grows to its full radius
    property int direction: VariableBlur.Down
    readonly property size size: Qt.size(width, height)

    fragmentShader: Qt.resolvedUrl("effects/variable_blur.frag.qsb")
}

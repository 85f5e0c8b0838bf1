import QtQuick

// Cuts rounded corners: layer.enabled: true; layer.effect: Rounded { radius: 15 }
ShaderEffect {
    property var source
    property real radius: 0
    property vector4d radii: Qt.vector4d(radius, radius, radius, radius) // top left, top right, bottom right, bottom left
    property vector4d part: Qt.vector4d(0, 0, 1, 1)
    readonly property size size: Qt.size(width, height)

    fragmentShader: Qt.resolvedUrl("effects/rounded.frag.qsb")
}

import QtQuick

// layer.enabled: true; layer.effect: ColorBlend { color: Theme.apricot }
ShaderEffect {
    property var source
    property color color
    property real strength: 0.68

    fragmentShader: Qt.resolvedUrl("color_blend.frag.qsb")
}

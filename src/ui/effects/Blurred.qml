pragma ComponentBehavior: Bound
import QtQuick

// Shows its content, blurred evenly while it has a radius. Panels that lie over it show the same.
Item {
    id: blurred

    default property alias content: content.data
    property real radius: 0 // of the blur, in points

    component Pass: ShaderEffect {
        property var source
        property vector2d texel

        fragmentShader: Qt.resolvedUrl("effects/blur.frag.qsb")
    }

    readonly property size half: Qt.size(width / 2, height / 2) // which nobody sees, and takes a quarter of the time
    readonly property real step: radius / 5 // see the shader

    Item {
        id: content

        anchors.fill: parent
        layer.enabled: blurred.radius > 0 && GraphicsInfo.api !== GraphicsInfo.Software
        layer.smooth: true
        layer.textureSize: blurred.half // qmllint disable
        layer.effect: Pass {
            texel: Qt.vector2d(blurred.step / width, 0)
            layer.enabled: true
            layer.smooth: true
            layer.textureSize: blurred.half // qmllint disable
            layer.effect: Pass {
                texel: Qt.vector2d(0, blurred.step / height)
            }
        }
    }
}

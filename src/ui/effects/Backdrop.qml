import QtQuick
import Tindrel.Ui

// Wraps the content of a window, which it fills. Whatever the content shows is captured and blurred once a frame; each
// panel above or within it shows its part of that. One for each window; windows without one have plainly tinted panels.
Item {
    id: backdrop

    default property alias content: content.data
    readonly property alias capture: capture

    component Pass: ShaderEffect {
        property var source
        property vector2d texel

        anchors.fill: parent
        layer.enabled: true
        layer.smooth: true
        layer.textureSize: Qt.size(width / 4, height / 4) // qmllint disable
        fragmentShader: Qt.resolvedUrl("effects/blur.frag.qsb")
    }

    Item {
        anchors.fill: parent
        opacity: 0
        enabled: false
        visible: GraphicsInfo.api !== GraphicsInfo.Software

        BackdropCapture {
            id: capture
            anchors.fill: parent
            content: content
            blurred: down
        }
        Pass {
            id: across
            source: capture
            texel: Qt.vector2d(4 / width, 0)
        }
        Pass {
            id: down
            source: across
            texel: Qt.vector2d(0, 4 / height)
        }
    }

    Item {
        id: content
        anchors.fill: parent
    }
}

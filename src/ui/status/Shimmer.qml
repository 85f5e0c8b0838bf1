pragma ComponentBehavior: Bound
import QtQuick

// Shows what lies in it faintly, with a bright band that sweeps across: for places whose content is on its way.
Item {
    id: shimmer

    property bool active: true
    property real duration: 1.5 // seconds of one sweep
    property bool bounce: false // every sweep is followed by one back

    layer.enabled: active && GraphicsInfo.api !== GraphicsInfo.Software
    layer.effect: ShaderEffect {
        id: effect

        property real phase

        fragmentShader: Qt.resolvedUrl("status/shimmer.frag.qsb")

        SequentialAnimation on phase {
            running: shimmer.visible
            loops: Animation.Infinite
            NumberAnimation { from: 0; to: 0.8; duration: 1000 * shimmer.duration }
            NumberAnimation { to: shimmer.bounce ? 0 : 0.8; duration: shimmer.bounce ? 1000 * shimmer.duration : 0 }
        }
    }
}

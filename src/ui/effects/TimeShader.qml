import QtQuick

// A shader that changes with time, chosen by its name: "Rainbow Noise" is rainbowNoise.frag. It fills itself, or
// works on an item's content: layer.effect: TimeShader { name: "Still Water" }
ShaderEffect {
    id: effect

    property var source
    readonly property size size: Qt.size(width, height)

    required property string name
    property real startTime: Date.now() // milliseconds since 1970
    property real time: 0 // seconds since then
    readonly property string functionName: name.charAt(0).toLowerCase() + name.slice(1).replace(/ /g, "")

    fragmentShader: Qt.resolvedUrl("effects/" + functionName + ".frag.qsb")

    FrameAnimation {
        running: effect.visible
        onTriggered: effect.time = (Date.now() - effect.startTime) / 1000
    }
}

import QtQuick

// Makes an item step back a little behind what lies over it:
//
//   layer { enabled: covered; smooth: true; effect: OutOfFocus {} }
ShaderEffect {
    property var source
    readonly property size size: Qt.size(width, height)

    fragmentShader: Qt.resolvedUrl("effects/out_of_focus.frag.qsb")
}

import QtQuick

// For the label of a button that shows appreciation: held down, it jumps up and tilts, each time differently, and
// springs back once it is let go.
//
//   Button { id: like; pressedScale: 1; contentItem: AppreciationPress { pressed: like.down; Symbol { … } } }
Item {
    id: effect

    property bool pressed: false
    property real size: pressed ? 2.4 : 1
    property real tilt: 0
    default property alias label: label.data

    onPressedChanged: tilt = pressed ? 90 * Math.random() - 45 : 0

    implicitWidth: label.childrenRect.width
    implicitHeight: label.childrenRect.height

    component Wobble: NumberAnimation {
        duration: 1600
        easing { type: Easing.OutElastic; amplitude: 1; period: 0.25 }
    }
    Behavior on size { Wobble {} }
    Behavior on tilt { Wobble {} }

    Item {
        id: label

        anchors.fill: parent
        opacity: effect.pressed ? 1 : 0.94
        transform: [
            Scale {
                origin { x: effect.width / 2; y: effect.height }
                xScale: effect.size
                yScale: effect.size
            },
            Rotation {
                origin { x: effect.width / 2; y: effect.height / 2 }
                angle: effect.tilt
            }
        ]
    }
}

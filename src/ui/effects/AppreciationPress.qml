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

    component Wobble: SpringAnimation { // swings every 0.4 s, each time half as far
        spring: 3.95
        damping: 0.1
    }
    Behavior on size { Wobble { epsilon: 0.001 } }
    Behavior on tilt { Wobble { epsilon: 0.1 } }

    Item {
        id: label

        anchors.fill: parent
        opacity: effect.pressed ? 1 : 0.94
        Behavior on opacity { Wobble { epsilon: 0.001 } }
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

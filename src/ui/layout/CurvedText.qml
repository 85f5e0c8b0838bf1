pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Ui

// Text along a circle, centred on its top.
Item {
    id: curve

    enum Position { Inside, Centered, Outside } // of the letters, seen from the circle's line

    property string text
    property real radius: 100
    property int alignment: CurvedText.Centered
    property real spacing: 0
    property bool rotate: false // runs the other way round, with the letters on their heads
    property font font: Type.font(Type.Body)
    property color color: Theme.primary
    property real lift: 0 // of the letters above their line
    property color underlineColor: "transparent"
    property color strikethroughColor: "transparent"

    readonly property var characters: Type.characters(text)
    readonly property var lines: [{ color: underlineColor, y: 2 }, // from the letters' baseline
                                  { color: strikethroughColor, y: -font.pixelSize / 3 }]
    readonly property real run: {
        let sum = (characters.length - 1) * spacing;
        for (let i = 0; i < letters.count; ++i)
            sum += letters.itemAt(i)?.implicitWidth ?? 0;
        return sum;
    }

    function place(index: int): real {
        let before = index * spacing;
        for (let i = 0; i < index; ++i)
            before += letters.itemAt(i)?.implicitWidth ?? 0;
        return before;
    }

    implicitWidth: 2 * radius
    implicitHeight: 2 * radius
    Accessible.role: Accessible.StaticText
    Accessible.name: text

    Repeater {
        id: letters
        model: curve.characters

        Label {
            id: letter

            required property int index
            required property string modelData
            readonly property real distance: curve.radius + (curve.alignment - 1) * implicitHeight / 2 + curve.lift
            readonly property real angle: (curve.place(index) + implicitWidth / 2 - curve.run / 2) / curve.radius

            x: curve.radius - implicitWidth / 2
            y: curve.radius - distance - implicitHeight / 2
            text: modelData
            font: curve.font
            color: curve.color
            Accessible.ignored: true

            Repeater {
                model: curve.lines

                Rectangle {
                    required property var modelData

                    x: -curve.spacing / 2
                    y: letter.baselineOffset + modelData.y
                    width: letter.width + curve.spacing
                    height: 1
                    visible: modelData.color.a > 0
                    color: modelData.color
                }
            }
            transform: [
                Rotation {
                    origin.x: letter.implicitWidth / 2
                    origin.y: letter.implicitHeight / 2
                    angle: curve.rotate ? 180 : 0
                },
                Rotation {
                    origin.x: letter.implicitWidth / 2
                    origin.y: letter.implicitHeight / 2 + letter.distance
                    angle: (curve.rotate ? -1 : 1) * letter.angle * 180 / Math.PI
                }
            ]
        }
    }
}

import QtQuick
import QtQuick.Templates as T
import Tindrel.Ui

// A value between two ends. The whole track glows with the level; a thin bar marks the place.
// Arrow keys move by a hundredth of the range; for whole numbers set stepSize 1 and snapMode Slider.SnapAlways.
T.Slider {
    id: slider

    property color color: Theme.accent
    property color trackColor: Theme.backgroundOff
    property color thumbColor: "#ffffff"
    property real radius: Theme.mediumRadius

    implicitWidth: horizontal ? 200 : 16
    implicitHeight: horizontal ? 16 : 200
    stepSize: (to - from) / 100
    hoverEnabled: true
    onHoveredChanged: Activity.noticed()
    onPressedChanged: Activity.noticed()

    background: Rectangle {
        radius: Math.min(slider.radius, width / 2, height / 2)
        color: slider.trackColor

        Rectangle {
            id: glow

            readonly property real level: (slider.value - slider.from) / (slider.to - slider.from)
            readonly property bool twoSided: slider.from < 0 // then it is brightest in the middle
            readonly property color dim: shade(0)
            readonly property color bright: shade(0.24)

            function shade(more: real): color {
                return Qt.alpha(slider.color, Math.min(1, level + more));
            }

            anchors.fill: parent
            radius: parent.radius
            gradient: Gradient {
                orientation: slider.horizontal ? Gradient.Horizontal : Gradient.Vertical
                GradientStop { position: 0; color: slider.horizontal && !glow.twoSided ? glow.bright : glow.dim }
                GradientStop { position: 0.5; color: glow.twoSided ? glow.bright : glow.shade(0.12) }
                GradientStop { position: 1; color: slider.vertical && !glow.twoSided ? glow.bright : glow.dim }
            }
        }
        FocusRing {
            control: slider
            radius: parent.radius + 3
        }
    }

    handle: Rectangle {
        x: slider.horizontal ? slider.visualPosition * (slider.width - width) : 0
        y: slider.horizontal ? 0 : slider.visualPosition * (slider.height - height)
        width: slider.horizontal ? 3 : slider.width
        height: slider.horizontal ? slider.height : 3
        radius: 1.5
        color: slider.thumbColor
    }
}

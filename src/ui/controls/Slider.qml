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
    property bool fills: false // from its beginning to the thumb, instead of glowing as a whole
    readonly property real minimumValue: from // by these names the range is read out
    readonly property real maximumValue: to

    implicitWidth: horizontal ? 200 : 16
    implicitHeight: horizontal ? 16 : 200
    stepSize: (to - from) / 100
    hoverEnabled: true
    opacity: enabled || !(parent?.enabled ?? true) ? 1 : 0.42
    Keys.onPressed: event => {
        if (event.key !== Qt.Key_Home && event.key !== Qt.Key_End)
            return;
        value = event.key === Qt.Key_Home ? from : to;
        moved();
        event.accepted = true;
    }
    onHoveredChanged: Activity.noticed()
    onPressedChanged: Activity.noticed()

    background: Rectangle {
        id: track

        radius: Math.min(slider.radius, width / 2, height / 2)
        color: slider.trackColor

        Rectangle {
            visible: slider.fills
            width: slider.handle.x + slider.handle.width
            height: parent.height
            radius: parent.radius
            color: slider.color
        }
        Rectangle {
            id: glow

            readonly property real level: (slider.value - slider.from) / (slider.to - slider.from)
            readonly property bool twoSided: slider.from < 0 // then it is brightest in the middle
            readonly property color dim: shade(0)
            readonly property color bright: shade(0.24)

            function shade(more: real): color {
                return Qt.alpha(slider.color, Math.max(0, Math.min(1, level + more)));
            }

            anchors.fill: parent
            visible: !slider.fills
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
        readonly property real inset: track.radius / 2 // clear of the rounded ends

        x: slider.horizontal ? inset + slider.visualPosition * (slider.width - width - 2 * inset) : 0
        y: slider.horizontal ? 0 : inset + slider.visualPosition * (slider.height - height - 2 * inset)
        width: slider.horizontal ? 5 : slider.width
        height: slider.horizontal ? slider.height : 5
        radius: 2.5
        color: slider.thumbColor
        border.width: 1
        border.color: slider.color // or it would seem a gap in a pale track
    }
}

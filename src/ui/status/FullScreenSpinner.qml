import QtQuick
import Qt5Compat.GraphicalEffects
import Tindrel.Ui

// Two lights that circle behind a black panel, so that a glow runs along its rim.
Item {
    id: view

    clip: true

    component Light: Item {
        id: light

        property alias duration: turning.duration

        anchors.fill: parent

        RectangularGlow {
            y: parent.height / 2
            width: parent.width
            height: parent.height
            glowRadius: 30
            cornerRadius: 30
            color: Theme.accent
        }
        RotationAnimator on rotation {
            id: turning
            running: light.visible
            from: -359
            to: 0
            loops: Animation.Infinite
        }
    }
    Light { duration: 835 }
    Light { duration: 1670 }

    Rectangle {
        anchors.centerIn: parent
        width: parent.width * 0.995
        height: parent.height * 0.9963846
        radius: 18
        color: "#000000"
    }
}

import QtQuick
import Tindrel.Ui

// A thin line that fills with the work done. Nothing is drawn while the progress is undefined.
Rectangle {
    id: bar

    property var progress
    property color fill: Theme.accent

    implicitWidth: 120
    implicitHeight: 2
    visible: progress !== undefined
    radius: height / 2
    color: Theme.backgroundOff

    Accessible.role: Accessible.ProgressBar
    Accessible.name: Math.round(100 * (progress ?? 0)) + "%"

    Rectangle {
        width: bar.width * Math.min(1, Math.max(0, bar.progress ?? 0))
        height: bar.height
        radius: bar.radius
        color: bar.fill
        Behavior on width { NumberMotion { curve: Motion.smooth } }
    }
}

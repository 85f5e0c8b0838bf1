import QtQuick
import Tindrel.Ui

// For work without a predictable end: a glowing ring that breathes while it turns.
Arc {
    id: spinner

    implicitWidth: 24
    implicitHeight: 24
    color: Theme.accent

    Accessible.role: Accessible.Animation
    Accessible.name: qsTr("Busy")

    RotationAnimator on rotation {
        running: spinner.visible
        from: -359
        to: 0
        duration: 418
        loops: Animation.Infinite
    }
    SequentialAnimation on fraction {
        running: spinner.visible
        loops: Animation.Infinite
        NumberAnimation { from: 0; to: 1; duration: 835 }
        NumberAnimation { from: 1; to: 0; duration: 835 }
    }
}

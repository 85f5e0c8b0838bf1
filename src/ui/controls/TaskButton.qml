import QtQuick
import Tindrel.Ui

// A button for a task that takes its time: busy while it runs and ready again afterwards.
Button {
    id: button

    required property var task // a UserAction
    property bool flashes: false // green or red for a moment when a run has ended

    text: task.name
    busy: task.running
    onClicked: task.trigger()

    function flash(color: color): void {
        flashing.color = color;
        flashing.restart();
    }

    Connections {
        target: button.task
        enabled: button.flashes
        function onSucceeded() { button.flash(Theme.success); }
        function onFailed() { button.flash(Theme.error); }
    }
    SequentialAnimation {
        id: flashing
        property color color
        ColorAnimation { target: button; property: "tint"; to: flashing.color; duration: 100 }
        PauseAnimation { duration: 1400 }
        ColorAnimation { target: button; property: "tint"; to: Qt.alpha(flashing.color, 0); duration: 200 }
    }
}

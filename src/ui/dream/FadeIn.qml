import QtQuick

// What lies in it fades in and grows to its size when it first appears.
Item {
    id: view

    property real duration: 0.5 // seconds
    property real delay: 0

    implicitWidth: childrenRect.width
    implicitHeight: childrenRect.height
    opacity: 0
    scale: 0

    SequentialAnimation {
        running: true
        PauseAnimation { duration: 1000 * view.delay }
        NumberAnimation {
            target: view
            properties: "opacity,scale"
            to: 1
            duration: 1000 * view.duration
            easing.type: Easing.InOutQuad
        }
    }
}

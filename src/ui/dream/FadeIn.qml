import QtQuick

// What lies in it fades in and grows to its size when it first appears, and shrinks away when it is no longer shown.
Item {
    id: view

    property bool shown: true
    property real duration: 0.5 // seconds
    property real delay: 0

    implicitWidth: childrenRect.width
    implicitHeight: childrenRect.height
    opacity: 0
    scale: 0
    visible: scale > 0 || shown

    states: State {
        when: view.shown
        PropertyChanges { view { opacity: 1; scale: 1 } }
    }
    transitions: Transition {
        SequentialAnimation {
            PauseAnimation { duration: 1000 * view.delay }
            NumberAnimation {
                properties: "opacity,scale"
                duration: 1000 * view.duration
                easing.type: Easing.InOutQuad
            }
        }
    }
}

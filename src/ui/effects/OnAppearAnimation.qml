import QtQuick
import Tindrel.Ui

// Each time it appears, what lies in it waits for a while and then springs in. Pages stagger their parts with the
// options, from AA (0.6 seconds) to CC (2.2).
Item {
    id: view

    enum Option { AA, AB, AC, BA, BB, BC, CA, CB, CC }

    property int option: OnAppearAnimation.AA
    property real duration: 0.6 + 0.2 * option // seconds of waiting
    property real response: 0.68 // seconds that the spring takes
    property bool show: false

    implicitWidth: childrenRect.width
    implicitHeight: childrenRect.height
    opacity: show ? 1 : 0
    scale: show ? 1 : 0.68
    Behavior on opacity { NumberMotion { curve: MotionCurve { response: view.response; damping: 1 } } }
    Behavior on scale { NumberMotion { curve: MotionCurve { response: view.response } } }

    onVisibleChanged: if (!visible) show = false
    Timer {
        running: view.visible && !view.show
        interval: 1000 * view.duration
        onTriggered: view.show = true
    }
}

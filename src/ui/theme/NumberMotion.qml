import QtQuick

NumberAnimation {
    id: motion

    required property MotionCurve curve

    duration: curve.duration
    easing.type: curve.easing
    easing.overshoot: curve.overshoot
}

import QtQuick

NumberAnimation {
    id: motion

    required property MotionCurve curve

    // The curves may go before what they moved, when the application ends.
    duration: curve?.duration ?? 0
    easing.type: curve?.easing ?? Easing.Linear
    easing.overshoot: curve?.overshoot ?? 0
}

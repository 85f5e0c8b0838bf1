import QtQuick

// Colours take the pace of a curve but never swing over.
ColorAnimation {
    required property MotionCurve curve

    duration: curve.duration
    easing.type: Easing.OutCubic
}

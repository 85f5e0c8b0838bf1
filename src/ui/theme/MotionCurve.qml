import QtQuick

// How a change runs: a spring given by its response in seconds and its damping, or a duration and an easing.
QtObject {
    id: curve

    property real response: 0.16
    property real damping: 0.68
    property int duration: Math.round(1000 * response * (damping < 1 ? 1.06 : 1))
    property int easing: damping < 1 ? Easing.OutBack : Easing.OutCubic
    readonly property real overshoot: 1.22
}

pragma Singleton
import QtQuick

// Named animations, used as: Behavior on scale { NumberMotion { curve: Motion.press } }
QtObject {
    // Answers to the pointer
    readonly property MotionCurve press: MotionCurve { response: 0.068 }
    // Most changes of place, size and selection
    readonly property MotionCurve spring: MotionCurve { response: 0.16 }
    // The same without swinging over: opacity, colours, layout of text
    readonly property MotionCurve smooth: MotionCurve { response: 0.16; damping: 1 }
    // Things that fold open
    readonly property MotionCurve open: MotionCurve { response: 0.28; damping: 0.8 }
    // Toasts and banners that slide in
    readonly property MotionCurve slide: MotionCurve { response: 0.5; damping: 1 }
    // A calm change that nobody waits for
    readonly property MotionCurve fade: MotionCurve { duration: 350; easing: Easing.InOutQuad }
}

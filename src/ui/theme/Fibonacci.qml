pragma Singleton
import QtQuick

// How strong a translucent thing is, in steps that grow like the series: Qt.alpha(Theme.accent, Fibonacci.large)
QtObject {
    readonly property real xxxSmall: 0.02
    readonly property real xxSmall: 0.03
    readonly property real xSmall: 0.06
    readonly property real small: 0.09
    readonly property real medium: 0.15
    readonly property real large: 0.24
    readonly property real xLarge: 0.39
    readonly property real xxLarge: 0.63
}

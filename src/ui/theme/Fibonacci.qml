pragma Singleton
import QtQuick

// Steps that grow like the series: lengths in points, and how strong a translucent thing is:
//     Qt.alpha(Theme.accent, Fibonacci.opacity(Fibonacci.large))
QtObject {
    readonly property real xxxSmall: 2
    readonly property real xxSmall: 3
    readonly property real xSmall: 6
    readonly property real small: 9
    readonly property real medium: 15
    readonly property real large: 24
    readonly property real xLarge: 39
    readonly property real xxLarge: 63
    readonly property real xxxLarge: 102

    function opacity(step: real): real {
        return step / 100;
    }
}

pragma Singleton
import QtQuick

// Colours and measures of the whole application. No page writes a colour of its own; for a part of one's
// strength there is Qt.alpha(Theme.accent, 0.24).
QtObject {
    id: theme

    readonly property SystemPalette palette: SystemPalette {}
    readonly property bool dark: palette.window.hslLightness < 0.5

    // Grounds, from the window up
    readonly property color background: dark ? "#17171b" : "#f4f4f7"
    readonly property color surface: dark ? "#212127" : "#ffffff" // cards, menus, sheets
    readonly property color material: Qt.alpha(surface, 0.88) // over a blurred backdrop
    readonly property color backgroundOn: dark ? "#3a3a43" : "#ffffff" // raised, lit
    readonly property color backgroundOff: dark ? "#2a2a31" : "#e6e6ec" // sunk: troughs, empty places
    readonly property color lightGray: dark ? "#5c5c68" : "#bcbdc8"

    // Text and symbols, from the strongest to the faintest
    readonly property color primary: dark ? "#f4f4f6" : "#1b1b20"
    readonly property color secondary: dark ? "#babbc6" : "#50515c"
    readonly property color tertiary: dark ? "#a6a7b3" : "#61626e"
    readonly property color hierarchyHigh: primary
    readonly property color hierarchyMedium: secondary
    readonly property color hierarchyLow: tertiary

    // What asks for attention
    readonly property color accent: dark ? "#98a4ff" : "#4254dc"
    readonly property color accentText: dark ? "#101014" : "#ffffff" // text on a fill of any strong colour
    readonly property color warning: dark ? "#ffc53d" : "#e5a000"
    readonly property color error: red
    readonly property color success: dark ? accentGreen : "#007a68"
    readonly property color red: dark ? "#ff5f66" : "#c4202e"

    // Under the pointer
    readonly property color hoverTint: dark ? "#29ffffff" : "#29000000" // over a label
    readonly property color cellTint: dark ? "#0dffffff" : "#05000000" // behind a cell

    // Lines and depth
    readonly property color line: dark ? "#33343c" : "#dfdfe6"
    readonly property color shadow: dark ? "#99000000" : "#38202038"
    readonly property color lightShadow: dark ? "#55000000" : "#1c202038"

    // The palette, alike in light and dark
    readonly property color accentCream: Qt.rgba(0.960435, 0.914744, 0.876304, 1)
    readonly property color accentSand: Qt.rgba(0.710948, 0.649650, 0.595840, 1)
    readonly property color accentGreen: Qt.rgba(0, 0.698039, 0.545098, 1)
    readonly property color accentDeepGreen: Qt.rgba(0, 0.517647, 0.443137, 1)
    readonly property color accentTeal: Qt.rgba(0, 0.420185, 0.424414, 1)
    readonly property color accentBlue: Qt.rgba(0.337281, 0.411810, 0.960604, 1)
    readonly property color accentSky: Qt.rgba(0.156736, 0.775044, 0.960355, 1)
    readonly property color accentDeepTeal: Qt.rgba(0, 0.320210, 0.424542, 1)
    readonly property color accentOcean: Qt.rgba(0, 0.546711, 0.795339, 1)
    readonly property color accentRed: Qt.rgba(0.968627, 0.2, 0.388235, 1)
    readonly property color accentPink: Qt.rgba(0.969812, 0.277609, 0.656858, 1)
    readonly property color accentPurple: Qt.rgba(0.401283, 0.163388, 0.795420, 1)
    readonly property color accentSnow: Qt.rgba(0.960784, 0.960784, 0.968627, 1)
    readonly property color apricot: "#fbb38a"
    readonly property color zephra: "#8fd9c8"

    // Measures
    readonly property int padding: 16
    readonly property int spacing: 8
    readonly property int smallRadius: 9
    readonly property int mediumRadius: 15
    readonly property int largeRadius: 24
    readonly property int symbolSize: 15
}

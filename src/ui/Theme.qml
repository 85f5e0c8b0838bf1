pragma Singleton
import QtQuick

// Colours for light and dark. No page writes a colour of its own.
QtObject {
    id: theme

    readonly property bool dark: palette.window.hslLightness < 0.5
    readonly property color background: dark ? "#1c1c1e" : "#ffffff"
    readonly property color foreground: dark ? "#ffffff" : "#000000"

    readonly property SystemPalette palette: SystemPalette {}
}

pragma Singleton
import QtQuick

// A page fills the window, and its content scrolls beneath the bars. These keep its first and last lines clear
// of them: ListView { topMargin: PageMargins.top; bottomMargin: PageMargins.bottom }
QtObject {
    property real top: 0
    property real bottom: 0
    property real besideTabs: 0 // room on each side of them, where no page has controls
}

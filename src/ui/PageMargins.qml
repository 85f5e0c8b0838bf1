pragma Singleton
import QtQuick

// A page fills the window, and its content scrolls beneath the bars. These keep its first and last lines clear
// of them: ListView { topMargin: PageMargins.top; bottomMargin: PageMargins.bottom }
QtObject {
    property real top: 0
    property real bottom: 0
    property real jobs: 0 // more of it at the top while cards of running jobs lie there
}

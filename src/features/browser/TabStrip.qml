import QtQuick
import Tindrel.Browser
import Tindrel.Ui

// All tabs in a row, with the active one in the middle where they need to scroll.
FittingScrollView {
    id: strip

    readonly property BrowserTabView activeItem: tabs.count > 0 ? tabs.itemAt(WebEngine.activeRow) as BrowserTabView : null

    function focusAddress() {
        activeItem?.focusAddress();
    }
    function showActiveTab() {
        if (activeItem)
            center(activeItem);
    }

    Accessible.role: Accessible.PageTabList
    Accessible.name: qsTr("Tabs")
    onWidthChanged: unfolded.restart()
    onActiveItemChanged: {
        showActiveTab();
        unfolded.restart();
    }

    Row {
        spacing: 6

        Repeater {
            id: tabs
            model: WebEngine
            delegate: BrowserTabView {}
        }
    }
    Timer {
        id: unfolded
        interval: 420
        onTriggered: strip.showActiveTab()
    }
}

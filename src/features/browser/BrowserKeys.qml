pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Browser

// The browser's keys, wherever the focus is.
Item {
    id: keys

    required property var webView
    required property bool canGoBack
    signal newTab
    signal goBack

    Shortcut {
        sequence: "Ctrl+T"
        enabled: keys.enabled
        onActivated: keys.newTab()
    }
    Shortcut {
        sequence: "Ctrl+W"
        enabled: keys.enabled
        onActivated: WebEngine.closeTab(WebEngine.activeTab)
    }
    Shortcut {
        sequence: "Ctrl+R"
        enabled: keys.enabled
        onActivated: WebEngine.reloadActiveTab()
    }
    // Text fields need the first of each pair for themselves.
    Shortcut {
        sequences: ["Ctrl+Shift+Left", "Ctrl+PgUp"]
        enabled: keys.enabled
        onActivated: WebEngine.selectTab(-1)
    }
    Shortcut {
        sequences: ["Ctrl+Shift+Right", "Ctrl+PgDown"]
        enabled: keys.enabled
        onActivated: WebEngine.selectTab(1)
    }
    Shortcut {
        sequence: "Alt+Left"
        enabled: keys.enabled && keys.canGoBack
        onActivated: keys.goBack()
    }
    Shortcut {
        sequence: "Alt+Right"
        enabled: keys.enabled && (keys.webView?.canGoForward ?? false)
        onActivated: keys.webView.goForward()
    }
    Shortcut {
        sequence: "Ctrl+Shift+I"
        enabled: keys.enabled && keys.webView !== null
        onActivated: tools.setSource("DeveloperTools.qml", { page: keys.webView })
    }
    Loader { // of the web engine, which is only needed now
        id: tools
    }
}

import QtQuick
import Tindrel.Services

// The keys that work anywhere in the window. Those of tabs and modes stand with their buttons, and Escape is
// answered by the application.
Item {
    id: keys

    property bool covered: false // something lies over the page
    readonly property bool free: !Presenter.covered && !JobBoard.uploading
    readonly property bool stepsBetweenPages: !covered && Router.path !== "browser" // whose tabs have a history each

    Shortcut {
        sequence: "Ctrl+K"
        enabled: keys.free && (Router.topBar || Router.path === "browser")
        onActivated: Presenter.paletteOpen = !Presenter.paletteOpen
    }
    Shortcut {
        sequence: "Ctrl+,"
        enabled: keys.free
        onActivated: Presenter.studio.toggle("settings")
    }
    Shortcut {
        sequence: "Ctrl+Shift+,"
        enabled: keys.free
        onActivated: Presenter.studio.toggle("aiSettings")
    }
    Shortcut {
        sequence: "Alt+Left"
        enabled: keys.stepsBetweenPages
        onActivated: Router.goBack()
    }
    Shortcut {
        sequence: "Alt+Right"
        enabled: keys.stepsBetweenPages
        onActivated: Router.goForward()
    }
    Shortcut {
        sequence: "Ctrl+Q"
        context: Qt.ApplicationShortcut // also while a menu is open
        onActivated: keys.Window.window.close()
    }
    Shortcut {
        sequence: "Ctrl+Shift+H"
        enabled: !Presenter.questionWaits && !JobBoard.uploading // also over a film or a form
        onActivated: Presenter.showWebsite(Links.help)
    }
}

// qmllint skip
import QtQuick
import QtWebEngine as Web // which has a `WebEngine`, too
import Tindrel.Browser
import Tindrel.Ui

// The page of one tab. It stays open, with whatever was typed into it, until the tab is closed.
WebContent {
    id: view

    required property string tab
    readonly property bool takesEscape: true

    property bool leaves: false // somebody closes the tab; the page may ask first, and the engine waits a second for it
    function leave(): void {
        if (asksToLeave)
            return;
        leaves = true;
        triggerWebAction(Web.WebEngineView.RequestClose);
    }
    onAsksToLeaveChanged: {
        if (leaves)
            WebEngine.activate(tab); // where the question is seen
        leaves = false;
    }

    function tellUnsaved(): void {
        findUnsaved(isUnsaved => WebEngine.noteUnsaved(tab, isUnsaved));
    }

    profile: BrowserProfile
    openTab: address => WebEngine.openTab(address)
    onUrlChanged: WebEngine.setCurrentURL(tab, url)
    onTitleChanged: WebEngine.setTitle(tab, title)
    onWindowCloseRequested: WebEngine.removeTab(tab)
    Component.onCompleted: WebEngine.setWebView(tab, view)
}

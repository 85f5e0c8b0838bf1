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

    property bool leaves: false // somebody closes the tab, and the page may ask first
    function leave(): void {
        leaves = true;
        if (asksToLeave)
            return;
        stays = false;
        if (holdsPage())
            askInItsPlace();
        else
            triggerWebAction(Web.WebEngineView.RequestClose);
    }
    property bool stays: false // after all, though the page may still let go
    function askInItsPlace(): void {
        askToLeave(() => WebEngine.removeTab(tab), () => stays = true);
    }
    Timer { // one that hangs never asks
        interval: 2500
        running: view.leaves && !view.asksToLeave
        onTriggered: view.askInItsPlace()
    }
    Timer { // one that was left may hang only now, or go elsewhere and ask again
        id: end
        interval: 1000
        onTriggered: WebEngine.removeTab(view.tab)
    }
    onAnswersToLeave: goes => {
        leaves = leaves && goes;
        end.running = leaves;
    }
    onAsksToLeaveChanged: {
        if (leaves && asksToLeave)
            WebEngine.activate(tab); // where the question is seen
        stays = false;
    }

    function tellUnsaved(): void {
        findUnsaved(isUnsaved => WebEngine.noteUnsaved(tab, isUnsaved));
    }

    profile: BrowserProfile
    openTab: address => WebEngine.openTab(address)
    onUrlChanged: WebEngine.setCurrentURL(tab, url)
    onTitleChanged: WebEngine.setTitle(tab, title)
    onWindowCloseRequested: stays ? stays = false : WebEngine.removeTab(tab) // the page lives on until it is removed
    Component.onCompleted: WebEngine.setWebView(tab, view)
}

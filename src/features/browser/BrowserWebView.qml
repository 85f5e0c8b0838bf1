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

    // Somebody closes the tab. The page may ask first; in place of one that hangs, or shows a message of its own,
    // somebody is asked here.
    property bool leaves: false
    property bool stays: false // after all, though the page may still let go
    function leave(): void {
        leaves = true;
        if (question.asksToLeave)
            return;
        stays = false;
        if (question.holdsPage())
            askInItsPlace();
        else
            triggerWebAction(Web.WebEngineView.RequestClose);
    }
    function askInItsPlace(): void {
        question.askToLeave(() => WebEngine.removeTab(tab), () => stays = true);
    }
    Connections {
        target: view.question
        function onAsksToLeaveChanged() {
            if (view.leaves && view.question.asksToLeave)
                WebEngine.activate(view.tab); // where it is seen
            view.stays = false;
        }
        function onAnswersToLeave(goes) {
            view.leaves = view.leaves && goes;
            end.running = view.leaves;
        }
    }
    onWindowCloseRequested: stays ? stays = false : WebEngine.removeTab(tab) // the page lives on until it is removed
    Timer {
        interval: 2500
        running: view.leaves && !view.question.asksToLeave
        onTriggered: view.askInItsPlace()
    }
    Timer { // a page may hang when it is left, or go elsewhere and ask again
        id: end
        interval: 1000
        onTriggered: WebEngine.removeTab(view.tab)
    }

    function tellUnsaved(): void {
        findUnsaved(isUnsaved => WebEngine.noteUnsaved(tab, isUnsaved));
    }

    profile: BrowserProfile
    openTab: address => WebEngine.openTab(address)
    onUrlChanged: WebEngine.setCurrentURL(tab, url)
    onTitleChanged: WebEngine.setTitle(tab, title)
    Component.onCompleted: WebEngine.setWebView(tab, view)
}

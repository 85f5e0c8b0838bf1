// qmllint skip
import QtQuick
import Tindrel.Browser
import Tindrel.Ui

// The page of one tab. It stays open, with whatever was typed into it, until the tab is closed.
WebContent {
    id: view

    required property string tab
    readonly property bool takesEscape: true

    profile: BrowserProfile
    openTab: address => WebEngine.openTab(address)
    onUrlChanged: WebEngine.setCurrentURL(tab, url)
    onTitleChanged: WebEngine.setTitle(tab, title)
    onWindowCloseRequested: WebEngine.closeTab(tab)
    Component.onCompleted: WebEngine.setWebView(tab, view)
}

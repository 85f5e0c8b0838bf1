// qmllint skip
import QtQuick
import QtWebEngine
import Tindrel.Ui

// What can be done where somebody right-clicks a web page. The engine's own menu would also offer to save files.
Menu {
    id: menu

    required property WebEngineView page
    property bool atLink: false
    property bool atPicture: false
    property bool inText: false // that can be changed
    property bool hasSelection: false
    readonly property bool atNothing: !atLink && !atPicture && !inText && !hasSelection

    function open(request: var): void {
        atLink = String(request.linkUrl) !== "";
        atPicture = request.mediaType === ContextMenuRequest.MediaTypeImage;
        inText = request.isContentEditable;
        hasSelection = request.selectedText !== "";
        popup(page, request.position.x, request.position.y);
    }

    component Entry: MenuItem {
        required property int webAction
        onTriggered: menu.page.triggerWebAction(webAction)
    }

    Entry {
        text: qsTr("Open Link in New Tab")
        visible: menu.atLink && menu.page.openTab !== null
        webAction: WebEngineView.OpenLinkInNewTab
    }
    Entry {
        text: qsTr("Copy Link Address")
        visible: menu.atLink
        webAction: WebEngineView.CopyLinkToClipboard
    }
    Entry {
        text: qsTr("Copy Image")
        visible: menu.atPicture
        webAction: WebEngineView.CopyImageToClipboard
    }
    Entry {
        text: qsTr("Copy Image Address")
        visible: menu.atPicture
        webAction: WebEngineView.CopyImageUrlToClipboard
    }
    Entry {
        text: qsTr("Cut")
        visible: menu.inText && menu.hasSelection
        webAction: WebEngineView.Cut
    }
    Entry {
        text: qsTr("Copy")
        visible: menu.hasSelection
        webAction: WebEngineView.Copy
    }
    Entry {
        text: qsTr("Paste")
        visible: menu.inText
        webAction: WebEngineView.Paste
    }
    Entry {
        text: qsTr("Back")
        visible: menu.atNothing && menu.page.canGoBack
        webAction: WebEngineView.Back
    }
    Entry {
        text: qsTr("Forward")
        visible: menu.atNothing && menu.page.canGoForward
        webAction: WebEngineView.Forward
    }
    Entry {
        text: qsTr("Reload")
        visible: menu.atNothing
        webAction: WebEngineView.Reload
    }
}

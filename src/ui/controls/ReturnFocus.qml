import QtQuick
import QtQuick.Templates as T

// Gives the keys back to whatever had them before a popup opened: Popup { id: popup; ReturnFocus { popup: popup } }
// Whatever the popup itself gave them to keeps them, and so does a question that it raised.
Connections {
    id: keeper

    required property T.Popup popup
    property Item before: null

    target: popup
    function onAboutToShow() {
        before = popup.parent?.Window.activeFocusItem ?? null;
    }
    function onClosed() {
        const window = before?.Window.window;
        const now = window?.activeFocusItem;
        if (window && before.visible && before.enabled && (!now || now === window.contentItem || !now.activeFocusOnTab))
            before.forceActiveFocus(Qt.PopupFocusReason);
        before = null;
    }
}

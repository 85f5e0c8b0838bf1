import QtQuick
import QtQuick.Templates as T

// Gives the keys to a place while it lies on top: when it comes there, when what it shows changes, and when whatever
// had them has gone. Where nothing there asks for them, `beginsAtFirst` gives them to its first control.
Item {
    id: keeper

    required property Loader place
    property bool beginsAtFirst: false
    readonly property Item content: place.item as Item
    readonly property bool onTop: enabled && Window.window !== null
    readonly property bool lost: onTop && Window.activeFocusItem === Window.contentItem

    function take(): void {
        if (!onTop)
            return;
        place.forceActiveFocus(Qt.ShortcutFocusReason); // seen, as after a key
        const control = Window.activeFocusItem as T.Control;
        if (control) // which may have had them since it was made, for no reason that it knows of
            control.focusReason = Qt.ShortcutFocusReason;
        if (beginsAtFirst) // once its controls are enabled, too
            Qt.callLater(begin); // qmllint disable
    }
    function begin(): void {
        const first = place.nextItemInFocusChain();
        let around = first;
        while (around && around !== place)
            around = around.parent;
        if (onTop && around && Window.activeFocusItem === place)
            first.forceActiveFocus(Qt.ShortcutFocusReason);
    }
    function find(): void { // later: a menu that closes gives them back itself
        if (lost)
            take();
    }

    onOnTopChanged: take()
    onContentChanged: take()
    onLostChanged: Qt.callLater(find) // qmllint disable
}

import QtQuick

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
        place.forceActiveFocus();
        if (beginsAtFirst) // once its controls are enabled, too
            Qt.callLater(begin); // qmllint disable
    }
    function begin(): void {
        const focused = Window.activeFocusItem;
        if (!onTop || !focused || focused.activeFocusOnTab || !holds(focused))
            return;
        const first = place.nextItemInFocusChain();
        if (holds(first))
            first.forceActiveFocus();
    }
    function holds(item: Item): bool {
        while (item && item !== place)
            item = item.parent;
        return item !== null;
    }
    function find(): void { // later: a menu that closes gives them back itself
        if (lost)
            take();
    }

    onOnTopChanged: take()
    onContentChanged: take()
    onLostChanged: Qt.callLater(find) // qmllint disable
}

pragma Singleton
import QtQuick

// Lets the keyboard scroll whatever is long, for keys that no control wanted:
//
//   FocusScope { id: page; Keys.onPressed: event => ScrollKeys.scroll(event, page) }
//
// What the focus lies in is scrolled, or else the first place that can be.
QtObject {
    readonly property real line: 60

    function scroll(event: var, place: Item): void {
        const way = { [Qt.Key_Down]: line, [Qt.Key_Up]: -line, [Qt.Key_PageDown]: 0.9, [Qt.Key_PageUp]: -0.9,
                      [Qt.Key_Home]: -Infinity, [Qt.Key_End]: Infinity }[event.key];
        if (way === undefined || event.modifiers & ~Qt.KeypadModifier)
            return;
        const view = around(place.Window.activeFocusItem) ?? within(place);
        if (!view)
            return;
        if (way === Infinity && view.positionViewAtEnd) // a list only guesses where it ends until that row is made
            view.positionViewAtEnd();
        else if (way === -Infinity && view.positionViewAtBeginning) // or begins
            view.positionViewAtBeginning();
        const first = view.originY - view.topMargin;
        const last = Math.max(first, view.originY + view.contentHeight + view.bottomMargin - view.height);
        const seen = view.height - view.topMargin - view.bottomMargin; // bars lie over the margins
        const step = Math.abs(way) < 1 ? Math.round(way * seen) : way; // whole pixels stay sharp and in place
        view.contentY = Math.max(first, Math.min(view.contentY + step, last));
        event.accepted = true;
    }

    function isLong(item: Item): bool {
        return item instanceof Flickable && item.visible && item.interactive
               && item.contentHeight + item.topMargin + item.bottomMargin > item.height;
    }
    function around(item: Item): var {
        for (let place = item; place; place = place.parent) {
            if (isLong(place))
                return place;
        }
        return null;
    }
    function within(item: Item): var {
        if (!item.visible || isLong(item))
            return item.visible ? item : null;
        for (let i = 0; i < item.children.length; ++i) {
            const found = within(item.children[i]);
            if (found)
                return found;
        }
        return null;
    }
}

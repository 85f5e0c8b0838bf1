import QtQuick
import Tindrel.Ui

// Scrolls to whatever the Tab key reaches: Flickable { id: page; FollowFocus { flickable: page } … }
// It stays where somebody has scrolled to when the keys only come back, from a menu, a question or another window.
// What lies in its margins is covered by the bars.
Item {
    id: follower

    required property Flickable flickable
    readonly property Item focused: Window.activeFocusItem
    readonly property real margin: 24

    function isWithin(item: Item): bool {
        while (item && item !== flickable.contentItem)
            item = item.parent;
        return item !== null;
    }

    onFocusedChanged: {
        if (!isWithin(focused) || !FocusWay.isTab(focused))
            return;
        const top = focused.mapToItem(flickable.contentItem, 0, 0).y - margin;
        const bottom = top + focused.height + 2 * margin;
        const first = flickable.originY - flickable.topMargin;
        const last = flickable.originY + flickable.contentHeight + flickable.bottomMargin - flickable.height;
        const lowest = bottom + flickable.bottomMargin - flickable.height;
        const place = Math.min(top - flickable.topMargin, Math.max(flickable.contentY, lowest));
        flickable.contentY = Math.max(first, Math.min(place, last));
    }
}

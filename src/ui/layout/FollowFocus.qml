import QtQuick

// Scrolls to whatever the keyboard reaches: Flickable { id: page; FollowFocus { flickable: page } … }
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
        // Only controls know theirs.
        const reason = focused?.focusReason ?? Qt.TabFocusReason; // qmllint disable
        const byKey = reason === Qt.TabFocusReason || reason === Qt.BacktabFocusReason;
        if (!byKey || !isWithin(focused))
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

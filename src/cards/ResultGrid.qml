import QtQuick
import Tindrel.Cards
import Tindrel.Services
import Tindrel.Ui

// A page of cards in as many columns as fit. Keys act on the one that is lit: under the pointer or with the focus,
// whichever the user moved last. In a library several can be chosen, and then keys act on these.
Flickable {
    id: grid

    property alias model: rows.model
    property alias delegate: rows.delegate
    readonly property int count: rows.model?.count ?? 0

    property real narrowest: 360
    property real widest: 540
    property alias aspect: rows.aspect // a card's height for its width, where its record doesn't say
    readonly property real gap: Theme.padding
    readonly property real room: (parent?.width ?? 0) - gap
    readonly property int columns: Math.max(1, Math.floor(room / (narrowest + gap)))
    readonly property real cellWidth: Math.floor(Math.min(widest + gap, room / columns))
    readonly property real cellHeight: Math.round((cellWidth - gap) * aspect) + gap

    property Item head: null // above the cards, and scrolled with them
    property bool moved: false // by the user: until then the view stays at its top, whatever grows there
    property bool ofLibrary: false
    property GeneratedItem lit: null
    property Item turnedTo: null // the card that the user pointed at, pressed or led the focus to last
    property Item hovered: null // the one below the pointer, which may have come there by itself
    property Item focused: null // the one to which the focus was led last
    readonly property Item meant: pointer.isElsewhere ? focused : turnedTo
    readonly property SelectedItems selectedItems: SelectedItems { model: rows.model }

    anchors.top: parent.top
    anchors.bottom: parent.bottom
    anchors.horizontalCenter: parent.horizontalCenter
    width: columns * cellWidth
    contentWidth: width
    contentHeight: rows.y + rows.height
    flickableDirection: Flickable.VerticalFlick
    topMargin: PageMargins.top + gap / 2
    bottomMargin: PageMargins.bottom + gap / 2
    Accessible.role: Accessible.List
    Accessible.name: Router.title || qsTr("Creations")

    function isAtTop(): bool {
        return rows.isAtTop();
    }

    // As when the page was opened.
    function showTop() {
        arrival.stop();
        moved = false;
        contentY = -topMargin;
    }

    // Brings the newest card to where the eye is.
    function showFirst() {
        moved = true;
        arrival.stop();
        arrival.to = rows.y - topMargin;
        if (contentY !== arrival.to)
            arrival.start();
    }
    NumberMotion {
        id: arrival
        target: grid
        property: "contentY"
        curve: Motion.smooth
    }

    onMovementStarted: {
        arrival.stop();
        moved = true;
    }
    onMovementEnded: moved = !atYBeginning
    onTopMarginChanged: if (!moved) contentY = -topMargin
    Item { // before the cards, for the Tab key too
        id: above
    }
    Binding {
        target: grid.head
        property: "parent"
        value: above
    }

    CardRows {
        id: rows

        property real headHeight: 0

        y: grid.head?.height ?? 0
        width: grid.width
        height: implicitHeight
        columns: grid.columns
        gap: grid.gap
        selection: grid.selectedItems
        viewY: grid.contentY - y
        viewHeight: grid.height
        scrolling: grid.moving

        // What is read stays where it is, whatever grows above it.
        onYChanged: {
            if (arrival.running)
                grid.showFirst();
            else if (grid.moved && grid.contentY + grid.topMargin > headHeight - 1)
                grid.contentY += y - headHeight;
            headHeight = y;
        }
        onShifted: by => {
            grid.moved = true;
            grid.contentY += by;
        }
        onBegun: grid.showTop()
        onRearranged: rearrangement.restart()
    }
    NumberMotion {
        id: rearrangement
        target: rows
        property: "arrival"
        from: 0
        to: 1
        curve: Motion.spring
    }

    // Ctrl and Shift choose cards; while some are chosen, a plain press does so too.
    function choose(card: Item, modifiers: int): bool {
        const number = rows.indexInView(card);
        if (!ofLibrary || number < 0)
            return false;
        if (modifiers & Qt.ShiftModifier)
            selectedItems.extendTo(number);
        else if (modifiers & Qt.ControlModifier || selectedItems.isSelecting)
            selectedItems.toggle(number);
        else
            return false;
        if (!card.activeFocus)
            forceActiveFocus(Qt.MouseFocusReason);
        return true;
    }

    // The arrows lead from card to card, beginning with those in view. What lies above the cards may fill it: then they
    // scroll.
    function cardBeside(current: int, key: int): int {
        if (current < 0)
            return rows.y < contentY + height - bottomMargin ? rows.firstInView(PageMargins.top) : -1;
        switch (key) {
        case Qt.Key_Left:
            return Math.max(0, current - 1);
        case Qt.Key_Right:
            return Math.min(current + 1, count - 1);
        default:
            return rows.across(current, key === Qt.Key_Up ? -1 : 1);
        }
    }
    function goTo(next: int, current: int, modifiers: int): void {
        if (ofLibrary && modifiers & (Qt.ShiftModifier | Qt.ControlModifier)) {
            if (!selectedItems.isSelecting && current >= 0)
                selectedItems.toggle(current);
            if (modifiers & Qt.ShiftModifier)
                selectedItems.extendTo(next);
            else
                selectedItems.toggle(next);
        }
        rows.focusCard(next);
    }
    Keys.onPressed: event => {
        if (ofLibrary && event.key === Qt.Key_A && event.modifiers === Qt.ControlModifier) {
            selectedItems.selectAll();
            event.accepted = true;
        }
        if (count === 0 || ![Qt.Key_Left, Qt.Key_Right, Qt.Key_Up, Qt.Key_Down].includes(event.key)
            || event.modifiers & (Qt.AltModifier | Qt.MetaModifier))
            return;
        const focused = rows.indexInView(Window.activeFocusItem);
        const current = focused < 0 && selectedItems.isSelecting ? selectedItems.currentIndex.row : focused;
        const next = cardBeside(current, event.key);
        event.accepted = next !== current;
        if (event.accepted)
            goTo(next, current, event.modifiers);
    }
    Connections {
        target: grid.Window.window
        function onActiveFocusItemChanged() {
            rows.keepFocused(grid.Window.activeFocusItem);
        }
    }
    Keys.onTabPressed: event => { // goes on where it was when the page was left
        event.accepted = activeFocus && rows.focusKept();
    }
    FollowFocus { flickable: grid }

    // Only a pointer that moves points at a card. At rest it may tremble, and cards may come to lie below it.
    HoverHandler {
        id: pointer

        readonly property point place: point.scenePosition
        property point restingPlace
        property bool isElsewhere: false // and not just covered by what was opened here

        function rest(): void {
            restingPlace = point.scenePosition;
        }

        parent: grid.parent
        onHoveredChanged: {
            rest();
            isElsewhere = !hovered && grid.enabled && !grid.turnedTo?.menu; // qmllint disable
        }
        onPlaceChanged: {
            const way = Math.hypot(place.x - restingPlace.x, place.y - restingPlace.y);
            if (!hovered || way < Qt.styleHints.startDragDistance) // qmllint disable
                return;
            grid.turnedTo = grid.hovered ?? grid.focused;
            stop.restart();
        }
    }
    Timer {
        id: stop
        interval: 100
        onTriggered: pointer.rest()
    }

    // A card that is scrolled away keeps the focus, but nobody means it there.
    function litInView(): GeneratedItem {
        return rows.indexInView(meant, PageMargins.top) < 0 ? null : lit;
    }
    Shortcut {
        sequence: "Ctrl+O"
        enabled: grid.lit !== null
        onActivated: grid.litInView()?.openFullSize()
    }
    Shortcut {
        sequence: "Ctrl+U"
        enabled: grid.lit !== null && grid.ofLibrary && grid.lit.reusable && !grid.lit.isVideo
        onActivated: grid.litInView()?.createVideo()
    }
    Shortcut {
        sequence: "Delete" // a text field takes it for itself
        enabled: grid.ofLibrary && (grid.lit !== null || grid.selectedItems.isSelecting)
        onActivated: {
            pointer.rest(); // the next card comes to lie there by itself
            if (grid.selectedItems.isSelecting)
                grid.selectedItems.remove();
            else
                grid.litInView()?.remove();
        }
    }
    SelectionBar {
        parent: grid.parent
        selectedItems: grid.selectedItems
    }
}

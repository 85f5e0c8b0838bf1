import QtQuick
import Tindrel.Cards
import Tindrel.Ui

// A page of cards in as many columns as fit. Keys act on the one that is lit: under the pointer, or with the focus.
GridView {
    id: grid

    property real narrowest: 360
    property real widest: 540
    property real aspect: 1 // a card's height for its width
    readonly property real gap: Theme.padding
    readonly property real room: (parent?.width ?? 0) - gap
    readonly property int columns: Math.max(1, Math.floor(room / (narrowest + gap)))

    property Item head: null // above the cards, and scrolled with them
    property bool moved: false // by the user: until then the view stays at its top, whatever grows there
    property bool ofLibrary: false
    property GeneratedItem lit: null

    anchors.top: parent.top
    anchors.bottom: parent.bottom
    anchors.horizontalCenter: parent.horizontalCenter
    width: columns * cellWidth
    cellWidth: Math.floor(Math.min(widest + gap, room / columns))
    cellHeight: Math.round((cellWidth - gap) * aspect) + gap
    topMargin: PageMargins.top + gap / 2 + (head?.height ?? 0)
    bottomMargin: PageMargins.bottom + gap / 2
    cacheBuffer: 0 // cells beyond it are made in pieces, and a list that changes meanwhile takes half a cell away
    activeFocusOnTab: false

    function isAtTop(): bool {
        return contentY <= originY - topMargin + cellHeight / 2;
    }

    // Whether anything of a cell is in view: more of them exist above and below.
    function shows(cell: Item): bool {
        return cell.y + cell.height > contentY && cell.y < contentY + height;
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
        arrival.restart();
    }
    NumberMotion {
        id: arrival
        target: grid
        property: "contentY"
        to: -PageMargins.top - grid.gap / 2
        curve: Motion.smooth
    }

    onMovementStarted: {
        arrival.stop();
        moved = true;
    }
    onMovementEnded: moved = !atYBeginning
    onTopMarginChanged: if (!moved) contentY = -topMargin
    Binding {
        target: grid.head
        property: "parent"
        value: grid.contentItem
    }
    Binding {
        target: grid.head
        property: "y"
        value: -(grid.head?.height ?? 0)
    }

    add: Transition {
        NumberMotion { property: "opacity"; from: 0; to: 1; curve: Motion.smooth }
        NumberMotion { property: "scale"; from: 0.9; to: 1; curve: Motion.spring }
    }
    remove: Transition {
        NumberMotion { property: "opacity"; to: 0; curve: Motion.smooth }
        NumberMotion { property: "scale"; to: 0.9; curve: Motion.smooth }
    }
    displaced: Transition {
        NumberMotion { properties: "x,y"; curve: Motion.spring }
        NumberMotion { property: "opacity"; to: 1; curve: Motion.smooth }
        NumberMotion { property: "scale"; to: 1; curve: Motion.smooth }
    }

    FollowFocus {
        flickable: grid
        topInset: PageMargins.top
        bottomInset: grid.bottomMargin
    }
    Shortcut {
        sequence: "Ctrl+O"
        enabled: grid.lit !== null
        onActivated: grid.lit.openFullSize()
    }
    Shortcut {
        sequence: "Ctrl+U"
        enabled: grid.lit !== null && grid.ofLibrary && grid.lit.reusable && !grid.lit.isVideo
        onActivated: grid.lit.createVideo()
    }
    Shortcut {
        sequence: "Delete" // a text field takes it for itself
        enabled: grid.lit !== null && grid.ofLibrary
        onActivated: grid.lit.remove()
    }
}

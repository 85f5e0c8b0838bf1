pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Cards
import Tindrel.Ui

// One picture or video. While it is lit, it shows what was asked for and what can be done with it. The cells around it
// say what stands in the bar.
FocusScope {
    id: card

    required property GeneratedItem item
    required property ResultGrid grid
    property bool selected: false
    property bool plays: false // a video, also without the pointer
    property Component info: null // in its bar
    property Component action: null // at the end of it

    readonly property bool lit: grid.meant === card && (hover.hovered || activeFocus)
    readonly property bool hovering: lit || menu !== null
    readonly property bool showsControls: hovering && !grid.selectedItems.isSelecting
    property ItemMenu menu: null

    // Below a button, or where the pointer is.
    function openMenu(button: Item) {
        grid.turnedTo = card;
        menu = menuComponent.createObject(card);
        if (button)
            menu.popup(button, 0, button.height);
        else
            menu.popup();
    }

    function press(modifiers: int): void {
        grid.turnedTo = card;
        if (!grid.choose(card, modifiers))
            item.openFullSize();
    }

    onFocusChanged: if (focus) grid.turnedTo = grid.focused = card
    onActiveFocusChanged: { // Tab leads back here from beyond the page, within which the focus stayed
        if (activeFocus && FocusWay.isTab(card))
            grid.turnedTo = card;
    }
    onLitChanged: {
        if (lit)
            grid.lit = item;
        else if (grid.lit === item)
            grid.lit = null;
    }
    activeFocusOnTab: true
    Accessible.role: Accessible.Button
    Accessible.name: item.name
    Accessible.focusable: true
    Accessible.selected: selected
    Accessible.onPressAction: press(Qt.NoModifier)
    Keys.onReturnPressed: event => press(event.modifiers)
    Keys.onSpacePressed: event => press(event.modifiers)
    Keys.onMenuPressed: {
        grid.turnedTo = card;
        if (grid.litInView())
            openMenu(card);
    }

    HoverHandler {
        id: hover
        onHoveredChanged: {
            if (hovered || card.grid.hovered === card)
                card.grid.hovered = hovered ? card : null;
        }
    }
    TapHandler { onTapped: card.press(point.modifiers) }
    TapHandler {
        acceptedButtons: Qt.RightButton
        onTapped: card.openMenu(null)
    }
    PinchHandler {
        target: null
        onActiveChanged: if (active) card.item.openFullSize()
    }

    Component {
        id: menuComponent

        ItemMenu {
            item: card.item
            ofLibrary: card.grid.ofLibrary
            onSelectRequested: card.grid.choose(card, Qt.ControlModifier)
            onDeleteRequested: card.selected ? card.grid.selectedItems.remove() : card.item.remove()
            onClosed: {
                card.menu = null;
                destroy(1000); // its last item may still be at work
            }
        }
    }

    Picture {
        anchors.fill: parent
        source: card.item.pictureURL
        radius: Theme.mediumRadius
        crop: false
        Accessible.ignored: true
    }
    Lazy {
        anchors.fill: parent
        active: String(card.item.videoURL) !== "" && (card.hovering || card.plays)

        PlayerView {
            anchors.fill: parent
            videoURL: card.item.videoURL
            opacity: error === "" ? 1 : 0 // the picture is still there
            isMuted: true
            showsPlaybackControls: false
            activeFocusOnTab: false
            videoGravity: Image.PreserveAspectCrop
            radius: Theme.mediumRadius
        }
    }
    Rectangle {
        anchors.fill: parent
        anchors.margins: -3
        visible: card.activeFocus
        radius: Theme.mediumRadius + 3
        color: "transparent"
        border.width: 2
        border.color: Qt.alpha(Theme.accent, 0.68)
    }

    SyntheticBadge {
        anchors.right: parent.right
        anchors.rightMargin: 15
        y: parent.height - height - (card.showsControls ? ((controls.item as CardControls)?.barHeight ?? 0) + 12 : 15)
        opacity: card.showsControls ? 1 : 0.68
        Behavior on y { NumberMotion { curve: Motion.spring } }
    }

    Lazy {
        anchors.fill: parent
        active: card.grid.selectedItems.isSelecting

        SelectionMark {
            anchors.fill: parent
            selected: card.selected
        }
    }
    Lazy {
        id: controls

        anchors.fill: parent
        active: card.showsControls || opacity > 0 // made for the pointer: a grid that scrolls has no time for them
        enabled: card.showsControls
        opacity: card.showsControls ? 1 : 0
        Behavior on opacity { NumberMotion { curve: Motion.smooth } }

        CardControls {
            anchors.fill: parent
            item: card.item
            ofLibrary: card.grid.ofLibrary
            info: card.info
            action: card.action
            onMenuRequested: button => card.openMenu(button)
            onPressed: modifiers => card.press(modifiers)
        }
    }
}

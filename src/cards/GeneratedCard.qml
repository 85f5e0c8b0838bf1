pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import QtMultimedia
import Tindrel.Cards
import Tindrel.Ui

// One picture or video. Under the pointer, or with the focus, it shows what was asked for and what can be done with it.
// The cells around it say what stands in the bar.
FocusScope {
    id: card

    required property GeneratedItem item
    required property ResultGrid grid
    property bool selected: false
    property bool plays: false // a video, also without the pointer
    property alias info: infoRow.data
    property alias action: actionRow.data

    readonly property bool hovering: hover.hovered || activeFocus || menu !== null
    property ItemMenu menu: null

    // Below a button, or where the pointer is.
    function openMenu(button: Item) {
        menu = menuComponent.createObject(card);
        if (button)
            menu.popup(button, 0, button.height);
        else
            menu.popup();
    }

    function press(modifiers: int): void {
        if (!grid.choose(card, modifiers))
            item.openFullSize();
    }

    onHoveringChanged: {
        if (hovering)
            grid.lit = item;
        else if (grid.lit === item)
            grid.lit = null;
    }
    activeFocusOnTab: true
    Accessible.role: Accessible.Button
    Accessible.name: item.showsPrompt && item.prompt !== "" ? item.prompt : qsTr("Untitled")
    Accessible.focusable: true
    Accessible.selected: selected
    Accessible.onPressAction: press(Qt.NoModifier)
    Keys.onReturnPressed: event => press(event.modifiers)
    Keys.onSpacePressed: event => press(event.modifiers)
    Keys.onMenuPressed: openMenu(card)

    HoverHandler { id: hover }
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
            videoGravity: VideoOutput.PreserveAspectCrop
            radius: Theme.mediumRadius
        }
    }
    Rectangle {
        anchors.fill: parent
        anchors.margins: -3
        visible: card.activeFocus && !hover.hovered
        radius: Theme.mediumRadius + 3
        color: "transparent"
        border.width: 2
        border.color: Qt.alpha(Theme.accent, 0.68)
    }

    SyntheticBadge {
        anchors.right: parent.right
        anchors.rightMargin: 15
        y: parent.height - height - (layers.shown ? panel.height + 12 : 15)
        opacity: layers.shown ? 1 : 0.68
        Behavior on y { NumberMotion { curve: Motion.spring } }
    }

    // While cards are being chosen, each says whether it is.
    Rectangle {
        anchors.fill: parent
        visible: card.selected
        radius: Theme.mediumRadius
        color: Qt.alpha(Theme.accent, 0.2)
        border.width: 4
        border.color: Theme.accent
    }
    Rectangle {
        anchors { left: parent.left; top: parent.top; margins: 15 }
        width: 28
        height: width
        visible: card.grid.selectedItems.isSelecting
        radius: width / 2
        color: card.selected ? Theme.accent : Qt.alpha(Theme.background, 0.42)
        border.width: 2
        border.color: card.selected ? Theme.accent : Theme.primary

        Symbol {
            anchors.centerIn: parent
            visible: card.selected
            name: "checkmark"
            size: 16
            color: Theme.accentText
        }
    }

    Item {
        id: layers

        readonly property bool shown: card.hovering && !card.grid.selectedItems.isSelecting

        anchors.fill: parent
        visible: shown || opacity > 0 // at once, for the Tab key
        enabled: shown
        opacity: shown ? 1 : 0
        Behavior on opacity { NumberMotion { curve: Motion.smooth } }

        Button {
            anchors { left: parent.left; top: parent.top; margins: 15 }
            look: Button.Icon
            symbol: "arrow.up.left.and.arrow.down.right"
            Accessible.name: qsTr("Full Size")
            onClicked: card.item.openFullSize()
        }
        Button {
            anchors { right: parent.right; top: parent.top; margins: 15 }
            visible: card.grid.ofLibrary && card.item.reusable && !card.item.isVideo
            color: Theme.accent
            text: qsTr("Create Video")
            trailingSymbol: "chevron.right"
            symbolSize: 10
            font: Type.font(Type.Subheadline)
            onClicked: card.item.createVideo()
        }
        Panel {
            id: panel

            anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: 6 }
            height: content.implicitHeight + 18
            radius: Theme.smallRadius + 3

            ColumnLayout {
                id: content

                anchors { fill: parent; margins: 9 }
                spacing: 6

                Flickable {
                    visible: card.item.showsPrompt && card.item.prompt + card.item.negativePrompt !== ""
                    contentHeight: texts.height
                    clip: true
                    boundsBehavior: Flickable.StopAtBounds
                    Layout.fillWidth: true
                    Layout.preferredHeight: Math.min(63, texts.implicitHeight)

                    Column {
                        id: texts

                        width: parent.width
                        spacing: 4

                        Label {
                            width: parent.width
                            visible: text !== ""
                            text: card.item.prompt
                            weight: Font.Light
                            color: Theme.hierarchyHigh
                            wrapMode: Text.Wrap
                        }
                        Label {
                            width: parent.width
                            visible: text !== ""
                            text: card.item.negativePrompt
                            weight: Font.Light
                            italic: true
                            color: Theme.hierarchyMedium
                            wrapMode: Text.Wrap
                        }
                    }
                }
                RowLayout {
                    spacing: Theme.spacing

                    RowLayout {
                        id: infoRow
                        spacing: Theme.padding
                        Layout.fillWidth: true
                    }
                    Button {
                        look: Button.Lowkey
                        symbol: "ellipsis.circle"
                        symbolSize: 22
                        padding: 4
                        horizontalPadding: 4
                        Accessible.name: qsTr("Actions")
                        onClicked: card.openMenu(this)
                    }
                    RowLayout {
                        id: actionRow
                        visible: children.length > 0
                    }
                }
            }
        }
    }
}

import QtQuick
import QtQuick.Templates as T
import Tindrel.Ui

// A menu of MenuItem, MenuDivider and further Menu:
//
//   Menu { id: menu; MenuItem { text: qsTr("Delete"); symbol: "trash"; destructive: true; onTriggered: … } }
//   Button { id: more; look: Button.Icon; symbol: "ellipsis"; onClicked: menu.popup(more, 0, height) }
T.Menu {
    id: menu

    property string symbol // within another menu

    // Some items have a symbol or a mark: the texts of all line up behind them.
    readonly property bool marked: {
        for (let i = 0; i < count; ++i) {
            const item = itemAt(i) as MenuItem;
            if (item && (item.checked || item.symbol !== ""))
                return true;
        }
        return false;
    }

    implicitWidth: Math.max(200, contentWidth + leftPadding + rightPadding)
    implicitHeight: contentHeight + topPadding + bottomPadding
    contentWidth: {
        let widest = 0;
        for (let i = 0; i < count; ++i)
            widest = Math.max(widest, itemAt(i).implicitWidth);
        return widest;
    }
    margins: Theme.spacing
    modal: !(parent instanceof MenuItem) // a click beside it closes it, and does nothing else; one within another does
    dim: false
    padding: 6
    overlap: 4
    delegate: MenuItem {}

    ReturnFocus { popup: menu }

    // What comes up under a resting pointer isn't pointed at.
    property bool pointed: false
    onAboutToShow: {
        pointed = false;
        rest.enabled = false;
    }
    onAboutToHide: rest.enabled = true

    enter: Transition {
        NumberMotion { property: "opacity"; from: 0; to: 1; curve: Motion.press }
    }
    exit: Transition {
        NumberMotion { property: "opacity"; to: 0; curve: Motion.press }
    }

    contentItem: ListView {
        focus: true // it is read out when it opens
        keyNavigationEnabled: false // the menu does that
        Accessible.role: Accessible.PopupMenu
        Accessible.name: menu.title || qsTr("Menu")
        implicitHeight: contentHeight
        model: menu.contentModel
        currentIndex: menu.currentIndex
        interactive: Window.window ? contentHeight > Window.window.height - 2 * Theme.padding : false
        clip: true

        HoverHandler {
            property point first

            onHoveredChanged: first = point.scenePosition
            onPointChanged: if (hovered && point.scenePosition !== first) menu.pointed = true
        }
        MouseArea { // one choice is one: its entries rest while it fades away
            id: rest
            parent: menu.contentItem
            anchors.fill: parent
            z: 1
            enabled: false
        }
        Keys.onUpPressed: event => {
            event.accepted = menu.currentIndex < 0;
            for (let last = menu.count - 1; event.accepted && menu.currentIndex < 0 && last >= 0; --last) {
                if ((menu.itemAt(last) as MenuItem)?.enabled)
                    menu.currentIndex = last;
            }
        }
    }

    background: Item {
        Shadow { radius: card.radius }
        Card {
            id: card
            anchors.fill: parent
        }
    }
}

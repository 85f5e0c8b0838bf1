pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.App
import Tindrel.Services
import Tindrel.Ui

// The command palette. The model decides what is listed and selected; this draws it and passes the keys on.
FloatingPanel {
    id: panel

    readonly property real room: largestHeight - field.height - 3 * Theme.padding

    title: qsTr("Command palette")
    largestHeight: Math.min(480, Window.height - PageMargins.top - Theme.padding)
    width: 630
    height: field.height + Math.min(room, CommandPalette.count > 0 ? rows.contentHeight : menu.implicitHeight)
            + 3 * Theme.padding

    Behavior on height { NumberMotion { curve: Motion.smooth } }

    DragHandler { // a drag of its ground takes it away
        target: null
        dragThreshold: 68
        onActiveChanged: if (!active) Presenter.paletteOpen = false
    }

    Keys.onPressed: event => { // letters are for the field, whatever has the keys
        const isLetter = event.text > " " && event.text !== "\x7f"; // Backspace and Delete bring a text, too
        if (!isLetter || event.modifiers & (Qt.ControlModifier | Qt.AltModifier | Qt.MetaModifier))
            return;
        event.accepted = true;
        field.forceActiveFocus();
        CommandPalette.query += event.text;
    }

    TextField {
        id: field

        x: Theme.padding + Theme.spacing
        y: Theme.padding
        width: parent.width - 2 * x
        placeholderText: qsTr("search")
        font: Type.font(Type.Title)
        text: CommandPalette.query
        focus: true
        Accessible.description: rows.currentItem ? (rows.currentItem as CommandRow).text : "" // which Return opens
        onTextEdited: CommandPalette.query = text

        Keys.onUpPressed: CommandPalette.move(-1)
        Keys.onDownPressed: CommandPalette.count > 0 ? CommandPalette.move(1) : menu.step(true)
        Keys.onTabPressed: CommandPalette.count > 0 ? CommandPalette.complete() : menu.step(true)
        Keys.onReturnPressed: CommandPalette.activateCurrent()
        Keys.onEnterPressed: CommandPalette.activateCurrent()
    }

    ListView {
        id: rows

        anchors.top: field.bottom
        anchors.topMargin: Theme.padding
        anchors.bottom: parent.bottom
        anchors.bottomMargin: Theme.padding
        x: Theme.padding
        width: parent.width - 2 * x
        visible: CommandPalette.count > 0
        clip: true
        spacing: 2
        model: CommandPalette
        currentIndex: CommandPalette.currentRow
        highlightMoveDuration: 0
        boundsBehavior: Flickable.StopAtBounds
        Accessible.role: Accessible.List
        Accessible.name: qsTr("Commands and results")

        delegate: CommandRow {
            width: ListView.view.width
        }

        // The pointer selects when it moves, not when rows appear or scroll beneath it.
        HoverHandler {
            id: pointer

            property point place

            onPointChanged: {
                const moved = place !== Qt.point(0, 0) && place !== point.scenePosition;
                place = point.scenePosition;
                if (moved)
                    CommandPalette.currentRow = rows.indexAt(point.position.x, point.position.y + rows.contentY);
            }
        }
    }

    Flickable {
        id: page

        anchors { fill: parent; topMargin: rows.y - Theme.spacing }
        visible: CommandPalette.count === 0
        clip: true
        contentHeight: menu.y + menu.height + Theme.padding
        boundsBehavior: Flickable.StopAtBounds

        FollowFocus { flickable: page }
        CommandMenu {
            id: menu

            x: Theme.padding
            y: Theme.spacing
            width: panel.width - 2 * x
        }
    }
}

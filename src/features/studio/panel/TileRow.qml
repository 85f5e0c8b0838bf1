import QtQuick
import Tindrel.Ui

// Tiles side by side. Where there is no room for all they scroll, by drag, wheel and Tab, and fade where more follows.
Item {
    id: view

    default property alias tiles: row.data

    function scrollTo(x: real): void {
        list.contentX = Math.max(0, Math.min(x, list.contentWidth - list.width));
    }

    Flickable {
        id: list

        anchors.fill: parent
        contentWidth: row.width
        contentHeight: height
        flickableDirection: Flickable.HorizontalFlick
        boundsBehavior: Flickable.StopAtBounds
        clip: contentWidth > width

        readonly property Item focused: Window.activeFocusItem
        onFocusedChanged: {
            for (let tile = focused; tile; tile = tile.parent) {
                if (tile.parent !== row)
                    continue;
                const margin = 24;
                const leftmost = tile.x + tile.width + margin - width;
                view.scrollTo(Math.min(tile.x - margin, Math.max(contentX, leftmost)));
            }
        }

        Row {
            id: row
            height: list.height
            spacing: Theme.spacing
            topPadding: Theme.spacing
        }
    }
    MouseArea {
        anchors.fill: parent
        acceptedButtons: Qt.NoButton
        onWheel: wheel => view.scrollTo(list.contentX - (wheel.angleDelta.x || wheel.angleDelta.y))
    }

    component Edge: Rectangle {
        id: edge

        property bool isRight: false

        width: 36
        height: parent.height
        visible: opacity > 0
        gradient: Gradient {
            orientation: Gradient.Horizontal
            GradientStop { position: 0; color: Qt.alpha(Theme.surface, edge.isRight ? 0 : 0.92) }
            GradientStop { position: 1; color: Qt.alpha(Theme.surface, edge.isRight ? 0.92 : 0) }
        }
        Behavior on opacity { NumberMotion { curve: Motion.smooth } }
    }
    Edge { opacity: list.contentX > 1 ? 1 : 0 }
    Edge {
        anchors.right: parent.right
        isRight: true
        opacity: list.contentX < list.contentWidth - list.width - 1 ? 1 : 0
    }
}

import QtQuick
import Tindrel.Cards
import Tindrel.Ui

// Tiles where the cards of a grid will stand.
SkeletonTiles {
    required property ResultGrid grid

    anchors { top: parent.top; bottom: parent.bottom; horizontalCenter: parent.horizontalCenter }
    width: grid.width - grid.gap
    spacing: grid.gap
    tileWidth: grid.cellWidth - grid.gap
    tileHeight: grid.cellHeight - grid.gap
}

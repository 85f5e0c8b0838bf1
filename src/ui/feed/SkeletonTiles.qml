pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Ui

// Neutral tiles that fill a place row by row, as the pictures will that it waits for.
Flow {
    id: tiles

    property real tileWidth: 240
    property real tileHeight: tileWidth
    property real radius: Theme.mediumRadius

    readonly property int columns: Math.max(1, Math.floor((width + spacing) / (tileWidth + spacing)))
    readonly property int rows: Math.max(0, Math.ceil((height + spacing) / (tileHeight + spacing)))

    spacing: Theme.spacing

    Repeater {
        model: tiles.visible ? tiles.columns * tiles.rows : 0

        Rectangle {
            width: (tiles.width + tiles.spacing) / tiles.columns - tiles.spacing
            height: width * tiles.tileHeight / tiles.tileWidth
            radius: tiles.radius
            color: Theme.lightGray
        }
    }
}

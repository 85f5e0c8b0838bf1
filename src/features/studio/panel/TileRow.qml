import QtQuick
import Tindrel.Ui

// Tiles side by side, which scroll where there is no room for all.
Flickable {
    default property alias tiles: row.data

    contentWidth: row.width
    contentHeight: height
    flickableDirection: Flickable.HorizontalFlick
    boundsBehavior: Flickable.StopAtBounds
    clip: contentWidth > width

    Row {
        id: row
        height: parent.height
        spacing: Theme.spacing
        topPadding: Theme.spacing
    }
}

import QtQuick
import Tindrel.Ui

// A frame of film with a picture in it, which can be chosen.
Button {
    id: tile

    property bool active: false
    property bool lit: active // the holes have the accent too

    default property alias picture: picture.data

    look: Button.Cell
    radius: Theme.mediumRadius
    padding: 0
    horizontalPadding: 0

    background: Panel {
        radius: Theme.mediumRadius
    }
    contentItem: Item {
        Item {
            id: picture
            anchors.fill: parent
            layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software
            layer.effect: Rounded { radius: Theme.mediumRadius }
        }
        FilmTapeView {
            anchors.fill: parent
            color: tile.lit ? Theme.accent : Qt.alpha(Theme.lightGray, 0.68)
        }
        FocusRing {
            control: tile
            anchors.margins: 0
            visible: tile.active || isSeen
            radius: Theme.mediumRadius
            border.width: tile.active ? 4 : 2
            border.color: Theme.accent
        }
    }
}

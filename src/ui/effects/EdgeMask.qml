import QtQuick
import Tindrel.Ui

// Opaque along the edge of its place and beyond rounded corners, as a mask for other effects.
Item {
    id: mask

    property real radius: Theme.largeRadius
    property real edgeWidth: 1

    anchors.fill: parent
    visible: false
    layer.enabled: true

    Rectangle { // its border reaches into the place, and its own corners lie outside
        anchors.fill: parent
        anchors.margins: -mask.radius
        radius: 2 * mask.radius
        color: "transparent"
        border.width: mask.radius + mask.edgeWidth
        border.color: "#ffffff"
    }
}

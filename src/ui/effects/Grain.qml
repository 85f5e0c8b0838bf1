pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Ui

// A fine noise, laid over a large ground so that it looks less like plastic.
Image {
    id: grain

    property real radius: 0 // of the ground's corners

    anchors.fill: parent
    source: Qt.resolvedUrl("effects/noise.png")
    fillMode: Image.Tile
    opacity: 0.03
    layer.enabled: radius > 0 && GraphicsInfo.api !== GraphicsInfo.Software
    layer.effect: Rounded { radius: grain.radius }
}

import QtQuick
import Tindrel.Ui

// Light along the window's edge, in the colour of what has just happened.
Rectangle {
    id: glow

    property color edgeColor: "transparent"

    color: "transparent"
    radius: Theme.mediumRadius
    border.width: 2
    border.color: edgeColor

    Behavior on edgeColor { ColorAnimation { duration: 1200 } }
}

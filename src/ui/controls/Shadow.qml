import QtQuick
import Qt5Compat.GraphicalEffects
import Tindrel.Ui

// The soft shadow of a rounded ground, to be laid behind it: 15 and 6 for content, 6 and 2 for small things.
RectangularGlow {
    property real radius: Theme.mediumRadius // of the ground's corners
    property real offset: 6

    anchors.fill: parent
    anchors.topMargin: offset
    anchors.bottomMargin: -offset
    glowRadius: 15
    cornerRadius: radius + glowRadius
    color: Theme.shadow
}

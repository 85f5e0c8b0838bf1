import QtQuick
import Tindrel.Ui

// Light from the upper left and shade at the lower right, to be laid behind a raised ground; none in the dark.
Item {
    id: view

    property real radius: Theme.mediumRadius // of the ground's corners

    anchors.fill: parent
    z: -1
    visible: !Theme.dark

    Shadow {
        radius: view.radius
        offset: 5
        glowRadius: 10
        color: Qt.rgba(0, 0, 0, 0.2)
        transform: Translate { x: 5 }
    }
    Shadow {
        radius: view.radius
        offset: -5
        glowRadius: 10
        color: Qt.rgba(1, 1, 1, 0.7)
        transform: Translate { x: -5 }
    }
}

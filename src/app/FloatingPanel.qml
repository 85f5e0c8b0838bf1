import QtQuick
import Tindrel.Ui

// The ground of what floats over the page.
Panel {
    id: panel

    property string title // these two are read out when it opens
    property string description
    property real largestHeight: 0 // for one that grows while it is open

    radius: Theme.mediumRadius
    color: Qt.alpha(Theme.surface, 0.92) // calm enough to read on, whatever lies beneath
    border.width: 1
    border.color: Theme.line

    Grain {
        radius: panel.radius
    }
    ClickShield {} // a click on the ground is none beside it
}

import QtQuick
import Tindrel.Ui

// A translucent ground over the page, with what lies in it.
BlurView {
    id: panel

    property alias border: frame.border

    radius: Theme.largeRadius
    color: Theme.material

    Rectangle {
        id: frame
        anchors.fill: parent
        radius: panel.radius
        color: "transparent"
    }
}

import QtQuick
import Tindrel.Ui

// The gallery beside the application's own window; made when it is first shown.
Window {
    id: window

    width: 1280
    height: 800
    title: "Gallery"
    color: Theme.background

    Lazy {
        anchors.fill: parent
        active: window.visible

        Gallery { anchors.fill: parent }
    }
}

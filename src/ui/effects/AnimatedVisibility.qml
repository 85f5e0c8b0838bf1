import QtQuick
import Tindrel.Ui

// For what lies over the page: it fades and grows in while `shown`, out afterwards, and exists only meanwhile.
//
//   AnimatedVisibility { shown: viewer.isOpen; anchors.fill: parent; PictureViewer { anchors.fill: parent } }
Lazy {
    id: view

    property bool shown: false

    active: shown || opacity > 0
    enabled: shown
    opacity: shown ? 1 : 0
    scale: shown ? 1 : 0.68
    Behavior on opacity { NumberMotion { curve: Motion.smooth } }
    Behavior on scale { NumberMotion { curve: Motion.spring } }
}

import QtQuick
import QtQuick.Templates as T
import Tindrel.Ui

// Shows which control the keyboard has, around its shape.
Rectangle {
    id: ring

    required property T.Control control

    anchors.fill: parent
    anchors.margins: -3
    visible: control.visualFocus
    color: "transparent"
    border.width: 2
    border.color: Qt.alpha(Theme.accent, 0.68)
}

import QtQuick
import QtQuick.Templates as T
import Tindrel.Ui

// Shown while it is of use: Flickable { ScrollBar.vertical: ScrollBar {} }. With `policy: ScrollBar.AlwaysOn` it also tells
// that there is more.
T.ScrollBar {
    id: bar

    implicitWidth: 8
    implicitHeight: 8
    padding: 1
    minimumSize: 0.08
    visible: size < 1

    contentItem: Rectangle {
        radius: 3
        color: Theme.tertiary
        opacity: bar.pressed ? 0.9 : bar.active || bar.hovered || bar.policy === T.ScrollBar.AlwaysOn ? 0.56 : 0
        Behavior on opacity { NumberMotion { curve: Motion.fade } }
    }
}

import QtQuick
import QtQuick.Templates as T
import Tindrel.Ui

// Shows which control the keyboard has, around its shape. One that gets the keys back by itself, from a question, a
// menu or another window, has its ring again.
Rectangle {
    id: ring

    required property T.Control control
    readonly property bool hasKeys: control.activeFocus
    readonly property bool isSeen: control.visualFocus
    property bool belongs: false // since a key led to the control, until a click does

    anchors.fill: parent
    anchors.margins: -3
    visible: isSeen
    color: "transparent"
    border.width: 2
    border.color: Qt.alpha(Theme.accent, 0.68)

    onIsSeenChanged: if (isSeen) belongs = true
    onHasKeysChanged: {
        if (!hasKeys || isSeen)
            return;
        if (control.focusReason === Qt.MouseFocusReason)
            belongs = false;
        else if (belongs)
            control.focusReason = Qt.ShortcutFocusReason; // seen, as after a key
    }
}

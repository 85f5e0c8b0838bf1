import QtQuick
import Tindrel.Ui

// A place in a grid of creations: first for what is being made, then for what it has become.
Item {
    id: cell

    required property var record
    required property bool pending
    required property bool selected
    default property alias content: result.content

    Lazy {
        anchors.fill: parent
        active: cell.pending

        PendingResult {
            anchors.fill: parent
        }
    }
    Lazy {
        id: result

        anchors.fill: parent
        active: !cell.pending
        opacity: cell.pending ? 0 : 1
        Behavior on opacity { NumberMotion { curve: Motion.fade } }
    }
}

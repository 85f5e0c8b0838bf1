import QtQuick
import QtQuick.Layouts
import Tindrel.Cards
import Tindrel.Ui

// How many creations are chosen, and what can be done with them.
Panel {
    id: bar

    required property SelectedItems selectedItems

    anchors.horizontalCenter: parent.horizontalCenter
    y: PageMargins.top + Theme.spacing
    z: 1
    width: content.implicitWidth + 2 * Theme.padding
    height: content.implicitHeight + Theme.spacing
    radius: height / 2
    visible: opacity > 0
    enabled: selectedItems.isSelecting
    opacity: selectedItems.isSelecting ? 1 : 0
    Behavior on opacity { NumberMotion { curve: Motion.smooth } }

    ClickShield {}
    RowLayout {
        id: content

        anchors.centerIn: parent
        spacing: Theme.spacing

        Label {
            text: qsTr("%1 selected").arg(bar.selectedItems.count)
            type: Type.Headline
            Layout.rightMargin: Theme.spacing
        }
        Button {
            look: Button.Lowkey
            text: qsTr("Select All")
            help: "Ctrl+A"
            onClicked: bar.selectedItems.selectAll()
        }
        Button {
            look: Button.Lowkey
            text: qsTr("Delete")
            symbol: "trash"
            color: Theme.red
            onClicked: bar.selectedItems.remove()
        }
        Button {
            look: Button.Lowkey
            text: qsTr("Done")
            help: "Esc"
            onClicked: bar.selectedItems.clear()
        }
    }
}

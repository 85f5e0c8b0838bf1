import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

// A file that is chosen, or asks to be.
Button {
    id: row

    required property string title
    required property string file

    look: Button.Cell
    radius: Theme.smallRadius
    Layout.fillWidth: true
    Accessible.name: title

    contentItem: RowLayout {
        spacing: 12

        Symbol {
            name: row.symbol
            color: Theme.secondary
        }
        Label {
            text: row.title
        }
        Label {
            text: row.file === "" ? qsTr("Choose…") : row.file
            color: row.file === "" ? Theme.accent : Theme.secondary
            elide: Text.ElideLeft
            horizontalAlignment: Text.AlignRight
            Layout.fillWidth: true
        }
    }
}

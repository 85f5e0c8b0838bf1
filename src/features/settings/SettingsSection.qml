import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

// A title with its rows, two in a line.
ColumnLayout {
    id: section

    required property string title
    default property alias rows: grid.data

    spacing: Theme.spacing

    Divider {
        Layout.fillWidth: true
        Layout.preferredHeight: 1
    }
    Label {
        text: section.title
        type: Type.Title3
        design: Type.Serif
        weight: Font.Bold
        Layout.leftMargin: Theme.spacing
    }
    GridLayout {
        id: grid

        columns: 2
        columnSpacing: Theme.spacing
        rowSpacing: Theme.spacing
        Layout.fillWidth: true
    }
}

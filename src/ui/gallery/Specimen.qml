import QtQuick
import Tindrel.Ui

// Things of the kit under the name by which pages ask for them.
Column {
    property alias name: label.text
    default property alias items: row.data

    spacing: 10

    Label {
        id: label
        type: Type.Caption
        color: Theme.tertiary
    }
    DStack {
        id: row
        spacing: 12
    }
}

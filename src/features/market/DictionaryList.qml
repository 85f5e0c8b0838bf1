pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Market
import Tindrel.Ui

// Figures, one below the other. They come and go with each answer, which a layout doesn't always survive.
Item {
    id: list

    required property var rows

    implicitHeight: column.height

    Column {
        id: column

        width: parent.width
        spacing: Theme.spacing

        Repeater {
            model: list.rows

            DictionaryView {
                required property var modelData

                figure: modelData
                width: column.width
            }
        }
    }
}

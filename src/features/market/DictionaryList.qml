pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Market
import Tindrel.Ui

// Figures, one below the other.
ColumnLayout {
    id: list

    required property var rows

    spacing: Theme.spacing

    Repeater {
        model: list.rows

        DictionaryView {
            required property var modelData

            figure: modelData
            Layout.fillWidth: true
        }
    }
}

pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Market
import Tindrel.Ui

// The key figures of a quote, in four columns; in a small window two stand below the others.
GridLayout {
    id: body

    required property var columnsOfRows

    columns: width < 900 ? 2 : 4
    columnSpacing: 2 * Theme.largeRadius
    rowSpacing: Theme.spacing

    Repeater {
        model: 4 // what they hold changes, they stay

        DictionaryList {
            required property int index

            rows: body.columnsOfRows[index]
            Layout.fillWidth: true
            Layout.preferredWidth: 1 // all alike
            Layout.alignment: Qt.AlignTop
        }
    }
}

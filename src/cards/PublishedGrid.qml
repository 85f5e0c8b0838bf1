pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Cards

// Cards of what people have published. The model is a list of `Feeds`.
ResultGrid {
    id: cards

    property bool plays: false // its videos

    add: null // a page of cards that comes while the head grows would stay as faint as it began

    delegate: Item {
        id: cell

        required property var record

        width: cards.cellWidth
        height: cards.cellHeight

        RemoteGeneratedView {
            anchors.fill: parent
            anchors.margins: cards.gap / 2
            grid: cards
            plays: cards.plays && cards.shows(cell)
            item: GeneratedItem {
                record: cell.record
            }
        }
    }
}

pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Cards

// Cards of what people have published. The model is a list of `Feeds`.
ResultGrid {
    id: cards

    property bool plays: false // its videos

    focus: true

    delegate: Item {
        id: cell

        required property var record

        RemoteGeneratedView {
            anchors.fill: parent
            grid: cards
            plays: cards.plays
            item: GeneratedItem {
                record: cell.record
            }
        }
    }
}

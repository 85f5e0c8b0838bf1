pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Services
import Tindrel.Cards
import Tindrel.Ui

// What people have published. More comes as it is scrolled; pulled down, it begins anew.
LoadedView {
    id: page

    required property PagedModel feed
    property bool plays: false // its videos

    loading: feed.loading

    ResultGrid {
        id: cards

        model: page.feed

        delegate: Item {
            id: cell

            required property var record

            width: cards.cellWidth
            height: cards.cellHeight

            RemoteGeneratedView {
                anchors.fill: parent
                anchors.margins: cards.gap / 2
                grid: cards
                plays: page.plays && cards.shows(cell)
                item: GeneratedItem {
                    record: cell.record
                }
            }
        }
    }
    PullToRefresh {
        flickable: cards
        loading: page.loading.active
        onRefresh: page.feed.refresh()
    }
}

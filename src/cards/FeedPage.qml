import QtQuick
import Tindrel.Cards
import Tindrel.Services
import Tindrel.Ui

// What people have published. More comes as it is scrolled; pulled down, it begins anew.
LoadedView {
    id: page

    required property PagedModel feed
    property alias plays: cards.plays

    loading: feed.loading
    skeleton: SkeletonTiles { // where the cards will stand
        anchors { top: parent.top; bottom: parent.bottom; horizontalCenter: parent.horizontalCenter }
        anchors.topMargin: PageMargins.top + cards.gap
        width: cards.width - cards.gap
        spacing: cards.gap
        tileWidth: cards.cellWidth - cards.gap
        tileHeight: cards.cellHeight - cards.gap
    }

    PublishedGrid {
        id: cards

        model: page.feed
    }
    PullToRefresh {
        flickable: cards
        loading: page.loading.active
        onRefresh: page.feed.refresh()
    }
}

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
    skeleton: CardsSkeleton {
        grid: cards
        anchors.topMargin: PageMargins.top + cards.gap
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

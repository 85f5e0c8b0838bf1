import QtQuick
import Tindrel.Cards
import Tindrel.Profile
import Tindrel.Ui

// A person's page: who they are, and below it what they have published. One's own holds the messages too.
LoadedView {
    id: page

    readonly property bool ofSpheres: Profile.mode === "spheres"
    readonly property string emptiness: Profile.isBlocked ? qsTr("You have blocked %1.").arg(Profile.username)
                                        : ofSpheres ? qsTr("No spheres yet.")
                                        : cards.plays ? qsTr("No videos yet.") : qsTr("No pictures yet.")

    loading: Profile.loading
    skeleton: ProfileSkeleton {
        anchors.fill: parent
        anchors.margins: Theme.padding
        anchors.topMargin: PageMargins.top + cards.gap / 2 + Theme.padding
    }

    PublishedGrid {
        id: cards

        model: Profile.list
        plays: Profile.mode !== "aiArt"
        narrowest: page.ofSpheres ? 540 : 360
        widest: page.ofSpheres ? 720 : 540
        aspect: page.ofSpheres ? 0.5 : 1

        head: Column { // as wide in every mode
            x: (cards.width - width) / 2
            width: page.width - 2 * cards.gap
            padding: 0
            topPadding: Theme.padding
            bottomPadding: Theme.padding
            spacing: Theme.largeRadius

            ProfileHeader {
                width: parent.width
            }
            MessageList {
                readonly property real room: parent.width + cards.gap

                width: Math.min(count, columns) * room / columns - cards.gap
                columns: Math.max(1, Math.floor(room / (360 + cards.gap))) // those of pictures, above spheres too
                viewY: cards.contentY - y
                viewHeight: cards.height
                visible: count > 0
            }
            Label {
                width: parent.width
                topPadding: 2 * Theme.largeRadius
                visible: cards.count === 0 && Profile.list.loading.ready
                text: page.emptiness
                type: Type.Title2
                design: Type.Serif
                color: Theme.tertiary
                horizontalAlignment: Text.AlignHCenter
            }
        }
    }
    LoadedView { // the list may still be on its way
        anchors.fill: parent
        anchors.topMargin: PageMargins.top + cards.head.height + cards.gap
        loading: Profile.list.loading
        skeleton: CardsSkeleton {
            grid: cards
        }
    }
    PullToRefresh {
        flickable: cards
        inset: PageMargins.top
        loading: Profile.refreshing
        onRefresh: Profile.refresh()
    }
}

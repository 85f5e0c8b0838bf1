pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Market
import Tindrel.Services
import Tindrel.Ui

// Articles as cards, as many side by side as have the room. The page that it lies in scrolls.
Grid {
    id: grid

    required property RecordModel articles
    required property real viewTop // what the page shows of it
    required property real viewHeight

    readonly property int room: Math.max(1, Math.floor((width + spacing) / (248 + spacing)))
    readonly property real cardWidth: Math.min(528, (width + spacing) / room - spacing)

    // One card after the other: all at once would hold up the window.
    property int made: 0
    onArticlesChanged: made = 0
    Timer {
        interval: 5
        repeat: true
        running: grid.made < grid.articles.count
        onTriggered: ++grid.made
    }

    columns: room
    spacing: Theme.largeRadius

    Repeater {
        model: grid.articles

        Lazy {
            id: place

            required property int index
            required property string headline
            required property string summary
            required property string site
            required property string age
            required property url url
            required property url imageURL

            width: grid.cardWidth
            height: implicitHeight
            active: index < grid.made

            NewsCell {
                headline: place.headline
                summary: place.summary
                site: place.site
                age: place.age
                url: place.url
                imageURL: place.imageURL
                width: grid.cardWidth
                inView: place.y < grid.viewTop + grid.viewHeight && place.y + height > grid.viewTop
            }
        }
    }
}

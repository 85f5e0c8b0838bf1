import QtQuick
import QtQuick.Layouts
import Tindrel.Cards

// A picture or a video that somebody has published.
GeneratedCard {
    id: cell

    info: [
        AuthorBadge {
            item: cell.item
        },
        Item {
            Layout.fillWidth: true
        }
    ]
}

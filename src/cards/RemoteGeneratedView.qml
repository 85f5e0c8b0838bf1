pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Cards

// A picture or a video that somebody has published.
GeneratedCard {
    id: cell

    info: RowLayout {
        anchors.fill: parent

        AuthorBadge {
            item: cell.item
            Layout.fillWidth: true
            Layout.maximumWidth: implicitWidth
        }
        Item {
            Layout.fillWidth: true
        }
    }
}

import QtQuick
import Tindrel.Cards
import Tindrel.Ui

// Who published it, and the way to their page.
Button {
    id: badge

    required property GeneratedItem item

    look: Button.Cell
    radius: Theme.smallRadius
    padding: 4
    horizontalPadding: 4
    Accessible.name: item.authorName === "" ? item.authorUsername : item.authorName
    onClicked: item.showAuthor()

    contentItem: Row {
        spacing: Theme.spacing

        Avatar {
            anchors.verticalCenter: parent.verticalCenter
            source: badge.item.authorPicture
            size: 28
        }
        Column {
            anchors.verticalCenter: parent.verticalCenter

            Label {
                visible: text !== ""
                text: badge.item.authorName
                type: Type.Callout
                color: Qt.alpha(Theme.primary, 0.76)
            }
            Label {
                text: badge.item.authorUsername
                type: Type.Caption
                color: Theme.secondary
            }
        }
    }
}

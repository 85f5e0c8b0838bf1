import QtQuick
import QtQuick.Layouts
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

    contentItem: RowLayout {
        spacing: Theme.spacing

        Avatar {
            source: badge.item.authorPicture
            size: 28
        }
        ColumnLayout {
            spacing: 0

            Label {
                visible: text !== ""
                text: badge.item.authorName
                type: Type.Callout
                color: Qt.alpha(Theme.primary, 0.76)
                elide: Text.ElideRight
                Layout.fillWidth: true
            }
            Label {
                text: badge.item.authorUsername
                type: Type.Caption
                color: Theme.secondary
                elide: Text.ElideRight
                Layout.fillWidth: true
            }
        }
    }
}

pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Cards
import Tindrel.Studio
import Tindrel.Ui

// A picture of the library.
GeneratedCard {
    id: cell

    info: CreationFacts {
        item: cell.item
    }
    action: Button {
        look: cell.item.published ? Button.Regular : Button.Prominent
        color: Theme.accent
        text: cell.item.published ? qsTr("Unpublish") : qsTr("Publish")
        trailingSymbol: cell.item.published ? "minus.circle" : "chevron.up"
        symbolSize: 10
        padding: 7
        busy: cell.item.working
        implicitWidth: Math.max(112, implicitContentWidth + leftPadding + rightPadding)
        onClicked: cell.item.published ? cell.item.withdraw() : cell.item.publish()
    }
}

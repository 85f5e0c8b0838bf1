pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Cards
import Tindrel.Studio
import Tindrel.Ui

// A video of the library.
GeneratedCard {
    id: cell

    plays: item.published && !PromptPanel.isAdvancedVideoRoute
    info: CreationFacts {
        item: cell.item
        seedDesign: Type.Monospaced
    }
    action: Button {
        id: sharing

        look: Button.Lowkey
        text: cell.item.published ? qsTr("Published") : qsTr("Offline")
        symbol: cell.item.published ? "globe" : "lock.laptopcomputer"
        color: cell.item.published ? Theme.accent : Theme.hierarchyMedium
        busy: cell.item.working
        padding: 0
        horizontalPadding: 6
        contentItem: Column {
            IconLabel {
                text: sharing.text
                symbol: sharing.symbol
                symbolSize: 13
                spacing: 5
                color: sharing.labelColor
                font: Type.font(Type.Callout, Type.Sans, Font.Light)
            }
            Label {
                text: qsTr("Sharing")
                type: Type.Caption
                color: Theme.hierarchyLow
            }
        }
        help: cell.item.published ? qsTr("Remove From Public Feed") : qsTr("Publish to Feed")
        onClicked: cell.item.published ? cell.item.withdraw() : cell.item.publish()
    }
}

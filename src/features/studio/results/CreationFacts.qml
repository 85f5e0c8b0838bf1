import QtQuick
import QtQuick.Layouts
import Tindrel.Cards
import Tindrel.Ui

// When something of the library was made, and from which seed.
RowLayout {
    id: facts

    required property GeneratedItem item
    property int seedDesign: Type.Sans

    anchors.fill: parent
    spacing: Theme.padding

    Fact {
        value: facts.item.createdOn
        name: qsTr("Created On")
    }
    Fact {
        value: facts.item.seed
        design: facts.seedDesign
        name: qsTr("Seed")
    }
    Item {
        Layout.fillWidth: true
    }
}

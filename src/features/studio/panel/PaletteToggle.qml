import QtQuick
import Tindrel.Ui

// A tile that switches something, or leads somewhere.
PaletteTile {
    id: tile

    property bool value: false

    signal press

    accent: value ? Theme.accent : Theme.hierarchyLow
    firstText: tile.title
    secondText: value ? qsTr("ON") : qsTr("OFF")
    Accessible.role: Accessible.CheckBox
    Accessible.checked: value
    onClicked: press()
}

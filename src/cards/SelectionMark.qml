import QtQuick
import Tindrel.Ui

// While cards are being chosen, each says whether it is.
Rectangle {
    id: mark

    required property bool selected

    radius: Theme.mediumRadius
    color: selected ? Qt.alpha(Theme.accent, 0.2) : "transparent"
    border.width: selected ? 4 : 0
    border.color: Theme.accent

    Rectangle {
        x: 15
        y: 15
        width: 28
        height: width
        radius: width / 2
        color: mark.selected ? Theme.accent : Qt.alpha(Theme.background, 0.42)
        border.width: 2
        border.color: mark.selected ? Theme.accent : Theme.primary

        Symbol {
            anchors.centerIn: parent
            visible: mark.selected
            name: "checkmark"
            size: 16
            color: Theme.accentText
        }
    }
}

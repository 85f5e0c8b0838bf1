import QtQuick
import Tindrel.Ui

// One of the square tiles in the tabs of the prompt panel.
Button {
    id: tile

    required property string title
    property color accent: Theme.hierarchyLow
    property string firstText
    property string secondText
    property bool numeric: false // the first text is a value
    property real dimension: 72

    implicitWidth: Math.max(dimension, implicitContentWidth + 18)
    implicitHeight: dimension
    look: Button.Regular
    color: accent
    borderWidth: 1
    borderColor: down || hovered ? Theme.accent : Qt.alpha(accent, 0.42)
    radius: Theme.mediumRadius
    padding: 9
    horizontalPadding: 9
    Accessible.name: title

    contentItem: Column {
        Symbol {
            name: tile.symbol
            size: 20
            color: tile.labelColor
            height: 24
        }
        Label {
            text: tile.firstText
            type: tile.numeric ? Type.Body : Type.Caption
            design: tile.numeric ? Type.Monospaced : Type.Sans
            color: tile.accent === Theme.accent ? Theme.accent : Theme.hierarchyMedium
        }
        Label {
            text: tile.secondText
            type: Type.Caption
            design: tile.numeric ? Type.Sans : Type.Monospaced
            color: tile.accent === Theme.accent && tile.numeric ? Theme.accent : Theme.hierarchyLow
        }
    }
}

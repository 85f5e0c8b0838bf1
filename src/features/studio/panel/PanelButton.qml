import QtQuick
import Tindrel.Ui

// A button of the prompt panel: a symbol above its caption.
Button {
    id: button

    property string note // a second line that stands out

    look: Button.Lowkey
    color: Qt.alpha(Theme.primary, 0.76)
    symbolSize: 15
    padding: 6

    contentItem: Column {
        spacing: 2

        Symbol {
            anchors.horizontalCenter: parent.horizontalCenter
            name: button.symbol
            size: button.symbolSize
            color: button.labelColor
        }
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            text: button.text
            type: Type.Caption2
            design: Type.Monospaced
            color: button.labelColor

            Label { // takes no room, so that the panel keeps its height
                anchors { top: parent.bottom; horizontalCenter: parent.horizontalCenter }
                text: button.note
                type: Type.Caption2
                weight: Font.Bold
                color: Theme.accent
            }
        }
    }
}

import QtQuick
import Tindrel.Ui

// Marks what no model has made.
Label {
    text: "[RAW]"
    type: Type.Caption2
    weight: Font.Bold
    color: Theme.dark ? Theme.apricot : Qt.darker(Theme.apricot, 1.8)
}

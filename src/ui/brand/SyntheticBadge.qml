import QtQuick
import Tindrel.Ui

// Marks what a model has made.
Label {
    text: "[STROVIAN]"
    type: Type.Caption2
    weight: Font.Bold
    color: Theme.accentSnow
    style: Text.Raised
    styleColor: Theme.lightShadow
}

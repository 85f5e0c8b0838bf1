import QtQuick
import Tindrel.Ui

// A value above its name.
Column {
    property alias value: value.text
    property alias name: name.text
    property alias design: value.design

    Label {
        id: value
        type: Type.Callout
        weight: Font.Light
        color: Theme.hierarchyMedium
    }
    Label {
        id: name
        type: Type.Caption
        color: Theme.hierarchyLow
    }
}

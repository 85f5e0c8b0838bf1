import QtQuick
import Tindrel.Ui

// Text in a style of the application: Label { text: "Account"; type: Type.Title3; design: Type.Serif }
Text {
    id: label

    property int type: Type.Body
    property int design: Type.Sans
    property int weight: Type.StyleWeight
    property int kerning: Type.Narrow
    property bool italic: false

    font: Type.font(label.type, label.design, label.weight, label.kerning, label.italic)
    color: Theme.primary
    linkColor: Theme.accent
    textFormat: Text.PlainText
    Accessible.role: Accessible.StaticText
    Accessible.name: text
}

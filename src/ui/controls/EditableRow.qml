import QtQuick
import QtQuick.Dialogs
import QtQuick.Layouts
import Tindrel.Ui

// Edits a named value that carries its default and range: { value, defaultValue, min, max, roundingLevel }.
// A number, a switch, a colour or a text; a change arrives as a copy of the record with the new value.
ColumnLayout {
    id: row

    property string name
    required property var record

    signal edited(var record)

    readonly property var value: record.value
    readonly property string kind: typeof value === "object" && value && value.a !== undefined ? "color" : typeof value
    readonly property real lowest: record.min ?? 0
    readonly property real highest: record.max ?? 1

    function change(value: var): void {
        edited(Object.assign({}, record, { value: value }));
    }

    spacing: Theme.spacing

    RowLayout {
        visible: row.kind === "number"
        Label { text: row.name; type: Type.Headline; weight: Font.Normal }
        TextField {
            text: row.kind === "number" ? Number(row.value).toLocaleString(Qt.locale(), "f", -128) : ""
            font: Type.font(Type.Title2, Type.Monospaced)
            horizontalAlignment: Text.AlignRight
            validator: DoubleValidator {}
            Accessible.name: row.name
            Layout.fillWidth: true
            onEditingFinished: row.change(Number.fromLocaleString(Qt.locale(), text))
        }
    }
    Slider {
        visible: row.kind === "number" && (row.record.min ?? row.record.max) !== undefined && row.lowest < row.highest
        from: row.lowest
        to: Math.max(row.lowest + 1e-9, row.highest)
        value: visible ? row.value : 0
        Accessible.name: row.name
        Layout.fillWidth: true
        onMoved: row.change(value)
    }
    Toggle {
        visible: row.kind === "boolean"
        text: row.name
        checked: row.value === true
        onToggled: row.change(checked)
        Layout.fillWidth: true
    }
    Button {
        visible: row.kind === "color"
        text: row.name
        symbol: "circle.circle.fill"
        color: visible ? row.value : Theme.primary
        onClicked: dialog.open()

        ColorDialog {
            id: dialog
            options: ColorDialog.ShowAlphaChannel // qmllint disable
            selectedColor: row.kind === "color" ? row.value : "black"
            onAccepted: row.change(selectedColor)
        }
    }
    TextField {
        visible: row.kind === "string"
        text: visible ? row.value : ""
        placeholderText: row.name
        font: Type.font(Type.Headline, Type.Sans, Font.Normal)
        Layout.fillWidth: true
        onTextEdited: row.change(text)
    }
    Label {
        visible: !/^(number|boolean|color|string)$/.test(row.kind)
        text: "Unsupported type for " + row.name + " " + JSON.stringify(row.record)
        wrapMode: Text.Wrap
        Layout.fillWidth: true
    }
}

import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

// A field for a whole number among the settings.
TextField {
    id: input

    property alias key: setting.key
    property alias field: setting.field
    property int least: 0

    text: setting.value ?? ""
    validator: IntValidator { bottom: input.least }
    Layout.fillWidth: true
    onEditingFinished: setting.value = parseInt(text)

    StoredValue {
        id: setting
    }
}

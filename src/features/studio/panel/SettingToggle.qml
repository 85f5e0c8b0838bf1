import QtQuick
import Tindrel.Ui

// A tile for a switch among the settings.
PaletteToggle {
    property alias key: setting.key
    property alias field: setting.field

    value: setting.value === true
    onPress: setting.value = !value

    StoredValue { // qmllint disable required
        id: setting
    }
}

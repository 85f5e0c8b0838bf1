import QtQuick
import Tindrel.Ui

// A tile for a number among the settings, or for one field of a record there.
PaletteControl {
    id: control

    property alias key: setting.key
    property alias field: setting.field
    property bool whole: false
    property real least: -Infinity

    value: setting.value ?? 0
    onEdited: number => {
        const value = Math.max(least, whole ? Math.trunc(number) : number);
        if (isFinite(value))
            setting.value = value;
    }

    StoredValue { // qmllint disable required
        id: setting
    }
}

import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

// A field for a whole number among the settings. It shows the value in force, also after one that can't be used.
TextField {
    id: input

    property alias key: setting.key
    property alias field: setting.field
    property real least: 0
    property real most: 2147483647

    function keep() {
        const number = Number(text);
        if (text !== "" && number >= least && number <= most)
            setting.value = number;
    }
    function showValue() {
        text = Qt.binding(() => String(setting.value ?? ""));
    }

    validator: RegularExpressionValidator { regularExpression: /[0-9\r\n]*/ }
    Layout.fillWidth: true
    Component.onCompleted: showValue()
    Component.onDestruction: keep() // what is typed when the page is left
    onEditingFinished: {
        keep();
        showValue();
    }

    StoredValue { // qmllint disable required
        id: setting
    }
}

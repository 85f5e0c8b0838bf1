pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Ui

// Cut, Copy and Paste at a right click: TextField { id: field; EditMenu { field: field } }
TapHandler {
    id: handler

    required property var field // a text field or area

    readonly property bool canCopy: field.selectedText !== "" && (field.echoMode ?? TextInput.Normal) === TextInput.Normal
    readonly property Component menu: Component {
        Menu {
            onClosed: destroy(1000) // its last item may still be at work

            MenuItem {
                text: qsTr("Cut")
                enabled: handler.canCopy && !handler.field.readOnly
                onTriggered: handler.field.cut()
            }
            MenuItem {
                text: qsTr("Copy")
                enabled: handler.canCopy
                onTriggered: handler.field.copy()
            }
            MenuItem {
                text: qsTr("Paste")
                enabled: handler.field.canPaste && !handler.field.readOnly
                onTriggered: handler.field.paste()
            }
        }
    }

    acceptedButtons: Qt.RightButton
    onTapped: {
        field.forceActiveFocus();
        const opened = menu.createObject(field) as Menu;
        for (let i = 0; i < (field.actions?.length ?? 0); ++i)
            opened.addAction(field.actions[i]);
        opened.popup();
    }
}

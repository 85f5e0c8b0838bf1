import QtQuick
import QtQuick.Templates as T
import Tindrel.Ui

// A line of text to type. Plain by itself, for fields that lie on a ground of their own; `framed` gives it one.
T.TextField {
    id: field

    property bool framed: false
    property list<T.Action> actions // further entries of its menu

    implicitWidth: 240
    implicitHeight: Math.max(contentHeight, placeholder.implicitHeight) + topPadding + bottomPadding
    padding: framed ? 12 : 0
    leftPadding: framed ? 15 : 0
    rightPadding: framed ? 15 : 0
    font: Type.font(Type.Body)
    color: Theme.primary
    placeholderTextColor: Theme.tertiary
    selectionColor: Theme.accent
    selectedTextColor: Theme.accentText
    selectByMouse: true
    verticalAlignment: TextInput.AlignVCenter
    Accessible.name: placeholderText
    onActiveFocusChanged: { // by Tab: what is typed takes the old text's place
        if (activeFocus && (focusReason === Qt.TabFocusReason || focusReason === Qt.BacktabFocusReason))
            selectAll();
    }
    onTextEdited: { // a pasted text brings its breaks along, which nobody would see here
        const end = cursorPosition;
        const first = text.search(/[\r\n]/);
        if (first < 0 || first >= end)
            return;
        const pastedAt = selectionStart; // which follows later
        const start = Math.min(first, pastedAt);
        const line = text.slice(start, end).replace(/[\r\n]+/g, (breaks, offset) => {
            const at = start + offset;
            return at === pastedAt || at + breaks.length === end ? "" : " ";
        });
        remove(start, end); // an assignment would end a binding of the text
        insert(start, line);
        if (line !== "" && cursorPosition === start) // the validator refuses it
            undo();
    }

    EditMenu { field: field }

    Text {
        id: placeholder
        x: field.leftPadding
        y: field.topPadding
        width: field.width - field.leftPadding - field.rightPadding
        height: field.height - field.topPadding - field.bottomPadding
        visible: field.length === 0 && field.preeditText === ""
        text: field.placeholderText
        textFormat: Text.PlainText
        font: field.font
        color: field.placeholderTextColor
        horizontalAlignment: field.horizontalAlignment
        verticalAlignment: field.verticalAlignment
        elide: Text.ElideRight
    }

    background: Rectangle {
        visible: field.framed
        radius: Theme.mediumRadius
        color: Theme.material
        border.width: 1
        border.color: field.activeFocus ? Theme.accent : Qt.alpha(Theme.tertiary, 0.56)
        Behavior on border.color { ColorMotion { curve: Motion.smooth } }
    }
}

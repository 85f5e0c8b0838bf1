pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Templates as T
import Tindrel.Ui

// Several lines of text to type, which scroll when they need more room. Tab goes on to the next control. In a field
// that `sends`, Return does so, and Shift-Return begins a new line; in one that `shiftSends`, the other way round.
// The user can't make the text longer than what stays quick to edit; what the page sets is never shortened.
FocusScope {
    id: area

    property alias text: edit.text
    property alias placeholderText: edit.placeholderText
    property alias font: edit.font
    property alias color: edit.color
    property alias readOnly: edit.readOnly
    property alias edit: edit // for selections and the caret
    property bool framed: false
    property bool sends: false
    property bool shiftSends: false
    readonly property int most: 50000
    property bool shortened: false // the last edit

    signal edited // by the user
    signal sent
    signal undone // beyond what the user did here

    Accessible.ignored: true // for what is in it
    implicitWidth: 240
    implicitHeight: edit.implicitHeight

    Rectangle {
        anchors.fill: parent
        visible: area.framed
        radius: Theme.mediumRadius
        color: Theme.material
        border.width: 1
        border.color: edit.activeFocus ? Theme.accent : Qt.alpha(Theme.tertiary, 0.56)
        Behavior on border.color { ColorMotion { curve: Motion.smooth } }
    }
    Flickable {
        id: flickable
        anchors.fill: parent
        anchors.margins: area.framed ? 1 : 0
        clip: contentHeight > height
        boundsBehavior: Flickable.StopAtBounds
        T.ScrollBar.vertical: ScrollBar {}

        T.TextArea.flickable: T.TextArea {
            id: edit

            property int knownLength

            function paste(fromSelection = false): void {
                const room = Math.max(area.most, length) + 1; // one more, so that the rest is known to be left out
                TextEdits.paste(textDocument, selectionStart, selectionEnd, room, fromSelection);
            }

            implicitHeight: contentHeight + 2 * padding
            padding: area.framed ? 12 : 0
            leftPadding: area.framed ? 15 : 0
            rightPadding: leftPadding
            focus: true
            font: Type.font(Type.Body)
            color: Theme.primary
            placeholderTextColor: Theme.tertiary
            selectionColor: Theme.accent
            selectedTextColor: Theme.accentText
            selectByMouse: true
            textFormat: TextEdit.PlainText
            wrapMode: TextEdit.Wrap
            Accessible.name: area.Accessible.name || placeholderText
            Keys.onTabPressed: nextItemInFocusChain(true).forceActiveFocus(Qt.TabFocusReason)
            Keys.onBacktabPressed: nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)
            Keys.onPressed: event => {
                const isReturn = event.key === Qt.Key_Return || event.key === Qt.Key_Enter;
                event.accepted = isReturn && (event.modifiers & Qt.ShiftModifier ? area.shiftSends : area.sends);
                if (event.accepted && !event.isAutoRepeat) // which only begins new lines
                    area.sent();
                const types = /^[\r -~\u00a0-\uffff]/.test(event.text) && !(event.modifiers & Qt.ControlModifier);
                if (!event.accepted && types && !readOnly && length >= area.most && selectedText === "")
                    event.accepted = area.shortened = true; // once it is in the text, Ctrl+Z would bring it back
                if (event.matches(StandardKey.Undo) && !canUndo)
                    area.undone();
                if (event.matches(StandardKey.Paste) && !readOnly) {
                    event.accepted = true;
                    paste();
                }
            }
            onTextChanged: {
                const isEdit = canUndo || canRedo; // what the page sets can't be undone
                const excess = length - Math.max(area.most, knownLength);
                if (isEdit && !canRedo && excess > 0) { // what is undone comes back whole
                    TextEdits.remove(textDocument, cursorPosition - excess, cursorPosition);
                    area.shortened = true;
                    return;
                }
                knownLength = length;
                area.shortened = false;
                if (isEdit)
                    area.edited();
                else
                    cursorPosition = length; // typing goes on behind what is there
            }

            Component.onCompleted: {
                knownLength = length;
                cursorPosition = length;
            }

            EditMenu { field: edit }
            MouseArea { // pastes what is selected anywhere
                anchors.fill: parent
                acceptedButtons: Qt.MiddleButton
                cursorShape: Qt.IBeamCursor
                enabled: !edit.readOnly
                onClicked: mouse => {
                    edit.forceActiveFocus(Qt.MouseFocusReason);
                    edit.cursorPosition = edit.positionAt(mouse.x, mouse.y);
                    edit.paste(true);
                }
            }

            Label {
                visible: edit.length === 0 && edit.preeditText === ""
                x: edit.leftPadding
                y: edit.padding
                width: parent.width - 2 * x
                text: edit.placeholderText
                font: edit.font
                color: edit.placeholderTextColor
                wrapMode: Text.Wrap
            }
        }
    }
    Lazy {
        anchors { right: parent.right; top: parent.top; margins: 6 }
        active: area.shortened

        Card {
            implicitWidth: note.width + 20
            implicitHeight: note.height + 12
            radius: Theme.smallRadius

            Label {
                id: note

                x: 10
                y: 6
                width: Math.min(implicitWidth, area.width - 32)
                text: qsTr("Only %1 characters fit in here. The rest was left out.").arg(area.most.toLocaleString(Qt.locale(), "f", 0))
                type: Type.Subheadline
                wrapMode: Text.Wrap
            }
        }
    }
}

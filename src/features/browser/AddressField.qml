import QtQuick
import Tindrel.Ui

// Shows an address, and takes another one or words to search for. While somebody types it leaves them alone.
TextField {
    id: field

    required property string address
    property bool typing: false
    readonly property bool takesEscape: true
    signal submitted(string text)

    function restore() {
        typing = false;
        text = address;
        if (activeFocus)
            selectAll();
        else
            cursorPosition = 0;
    }

    placeholderText: qsTr("Search or enter website name")
    font: Type.font(Type.Headline, Type.Sans, Font.Normal)
    inputMethodHints: Qt.ImhUrlCharactersOnly | Qt.ImhNoPredictiveText
    text: address
    onTextEdited: typing = true
    onAddressChanged: if (!typing || !activeFocus) restore()
    onActiveFocusChanged: if (activeFocus) selectAll()
    onAccepted: submitted(text)
    Keys.onEscapePressed: restore()
}

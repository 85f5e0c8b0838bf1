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
        selectAll();
    }

    placeholderText: qsTr("Search or enter website name")
    font: Type.font(Type.Headline, Type.Sans, Font.Normal)
    inputMethodHints: Qt.ImhUrlCharactersOnly | Qt.ImhNoPredictiveText
    text: address
    onTextEdited: typing = true
    onAddressChanged: {
        if (typing && activeFocus)
            return;
        typing = false;
        text = address;
        if (activeFocus)
            selectAll();
        else
            cursorPosition = 0;
    }
    onActiveFocusChanged: if (activeFocus) selectAll()
    onAccepted: {
        typing = false;
        submitted(text);
    }
    Keys.onEscapePressed: restore()
}

import QtQuick
import QtQuick.Layouts
import Tindrel.Account
import Tindrel.Ui

RowLayout {
    id: row

    property alias field: field
    property alias isShown: eye.checked

    TextField {
        id: field

        placeholderText: qsTr("password")
        font: Type.font(Type.Title2)
        text: SignIn.password
        echoMode: eye.checked ? TextInput.Normal : TextInput.Password
        // Also while it is shown: an input method that came then would stay, and list what is typed.
        inputMethodHints: Qt.ImhHiddenText | Qt.ImhSensitiveData | Qt.ImhNoPredictiveText | Qt.ImhNoAutoUppercase
        onTextEdited: SignIn.password = text
        onAccepted: SignIn.proceed()
        Layout.fillWidth: true
    }
    Button {
        id: eye

        look: Button.Lowkey
        padding: 4
        checkable: true
        symbol: checked ? "eye.slash" : "eye"
        color: Theme.hierarchyLow
        Accessible.name: checked ? qsTr("Hide password") : qsTr("Show password")
    }
}

import QtQuick
import QtQuick.Layouts
import Tindrel.Account
import Tindrel.Ui

SignInPanel {
    RowLayout {
        TextField {
            placeholderText: qsTr("Enter your email…")
            font: Type.font(Type.Title2)
            text: SignIn.email
            inputMethodHints: Qt.ImhEmailCharactersOnly | Qt.ImhNoAutoUppercase
            focus: true
            readOnly: SignIn.action.running // a password typed ahead would be legible here
            onTextEdited: SignIn.email = text
            onAccepted: SignIn.proceed()
            Component.onCompleted: forceActiveFocus()
            Layout.fillWidth: true
        }
        ProceedButton {}
    }
}

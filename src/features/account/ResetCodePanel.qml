import QtQuick
import QtQuick.Layouts
import Tindrel.Account
import Tindrel.Ui

// Asks for a code by mail.
SignInPanel {
    ResetTitle {
        text: qsTr("Reset Password")
    }
    RowLayout {
        TextField {
            placeholderText: qsTr("email")
            font: Type.font(Type.Title2)
            text: SignIn.email
            inputMethodHints: Qt.ImhEmailCharactersOnly | Qt.ImhNoAutoUppercase
            readOnly: SignIn.action.running // the code is for this one
            onTextEdited: SignIn.email = text
            onAccepted: SignIn.proceed()
            Component.onCompleted: forceActiveFocus()
            Layout.fillWidth: true
        }
        ProceedButton {}
    }
}

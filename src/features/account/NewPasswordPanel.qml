import QtQuick
import QtQuick.Layouts
import Tindrel.Account
import Tindrel.Ui

// Takes the code from the mail, and then a new password.
SignInPanel {
    ResetTitle {
        text: qsTr("Enter the code sent to your email")
    }
    RowLayout {
        ColumnLayout {
            spacing: 12

            TextField {
                placeholderText: "000000"
                Accessible.name: qsTr("code")
                font: Type.font(Type.Title2, Type.Monospaced)
                text: SignIn.code
                onTextEdited: SignIn.code = text
                onAccepted: { // or the new password would be typed here, readable
                    if (SignIn.hasCode)
                        password.field.forceActiveFocus(Qt.TabFocusReason);
                }
                Component.onCompleted: forceActiveFocus()
                Layout.fillWidth: true
            }
            PasswordField {
                id: password

                visible: SignIn.hasCode
            }
        }
        ProceedButton {
            Layout.alignment: Qt.AlignBottom
        }
    }
    PasswordRule {
        visible: SignIn.hasCode && !SignIn.hasPassword
    }
}

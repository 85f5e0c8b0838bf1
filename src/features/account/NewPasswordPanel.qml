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
                // With the last character, or the new password would be typed here, readable.
                function goOn() {
                    if (SignIn.hasCode)
                        password.field.forceActiveFocus(Qt.TabFocusReason);
                }

                placeholderText: "000000"
                Accessible.name: qsTr("code")
                font: Type.font(Type.Title2, Type.Monospaced)
                text: SignIn.code
                onTextEdited: {
                    const code = text.replace(/\s/g, "");
                    const isShorter = code.length < SignIn.code.length;
                    SignIn.code = code;
                    SignIn.password = ""; // it may begin with a digit that was one too many here
                    if (isShorter)
                        return;
                    goOn();
                    typed.hasTabAhead = true;
                }
                onAccepted: goOn()
                Component.onCompleted: forceActiveFocus()
                Layout.fillWidth: true
            }
            PasswordField {
                id: password

                visible: SignIn.hasCode
            }
            Connections {
                id: typed

                property bool hasTabAhead: false // which was to lead here

                target: password.field.Keys
                function onPressed(event) {
                    event.accepted = hasTabAhead && event.key === Qt.Key_Tab;
                    hasTabAhead = false;
                }
            }
            Connections {
                target: password.field
                function onTextEdited() { // the code's last digit may have been struck twice: then one can see it
                    if (password.field.length === 1 && SignIn.code.endsWith(password.field.text))
                        password.isShown = true;
                }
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

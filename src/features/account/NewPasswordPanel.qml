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
                    const isLonger = text.length > SignIn.code.length;
                    SignIn.code = text;
                    if (isLonger)
                        goOn();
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
                property bool isFirst: true

                target: password.field.Keys
                function onTabPressed(event) { // the first one was to lead here
                    event.accepted = isFirst && password.field.text === "";
                    isFirst = false;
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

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
                    const isLonger = code.length > SignIn.code.length;
                    SignIn.code = code;
                    SignIn.password = ""; // it may begin with a digit that was one too many here
                    if (!isLonger)
                        return;
                    goOn();
                    next.isBehindCode = true;
                    pause.restart();
                }
                onAccepted: goOn()
                Component.onCompleted: forceActiveFocus()
                Layout.fillWidth: true
            }
            PasswordField {
                id: password

                visible: SignIn.hasCode
            }
            Connections { // the last digit may be struck twice, and Tab was to lead here
                id: next

                property bool isBehindCode: false

                target: password.field.Keys
                function onPressed(event) {
                    const isStruckTwice = pause.running && event.text !== "" && SignIn.code.endsWith(event.text);
                    event.accepted = isBehindCode && (isStruckTwice || event.key === Qt.Key_Tab);
                    isBehindCode = isBehindCode && isStruckTwice;
                }
            }
            Timer {
                id: pause
                interval: 400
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

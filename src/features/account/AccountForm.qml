import QtQuick
import QtQuick.Layouts
import Tindrel.Account
import Tindrel.Services
import Tindrel.Ui

// Logging in and registering share one form; the e-mail decides which of them it is.
Column {
    id: form

    readonly property bool registers: SignIn.screen === "registration"
    readonly property var missing: {
        const parts = [];
        if (SignIn.asksForUsername && SignIn.username === "")
            parts.push(qsTr("a username"));
        if (!SignIn.hasPassword)
            parts.push(qsTr("a password of 8 or more characters"));
        if (!SignIn.accepted)
            parts.push(qsTr("your agreement to the terms"));
        return parts;
    }

    spacing: Theme.padding

    // An address that has an account needs no name: whoever types one goes on with the password.
    onRegistersChanged: {
        if (registers || !(username.focus || firstName.focus || lastName.focus || name.focus))
            return;
        password.field.focus = true; // also in a window that has no keys just now
        password.field.selectAll();
    }

    // Typing goes on with the first thing that is missing.
    Component.onCompleted: {
        const names = SignIn.asksForUsername ? username : SignIn.asksForFirstAndLastName ? firstName : name;
        const next = !SignIn.hasEmail ? email : registers ? names : password.field;
        next.forceActiveFocus();
        next.selectAll(); // what an earlier try left is typed over
    }

    SignInPanel {
        width: parent.width

        TextField {
            id: email

            property bool edited: false // since it was left

            // The form may be another one by the time the next letter comes. Only the password is in both, and hidden.
            function leave() {
                const next = edited || SignIn.isUndecided ? password.field : nextItemInFocusChain();
                edited = false;
                next.forceActiveFocus(Qt.TabFocusReason);
            }

            placeholderText: qsTr("email")
            font: Type.font(Type.Title2)
            text: SignIn.email
            inputMethodHints: Qt.ImhEmailCharactersOnly | Qt.ImhNoAutoUppercase
            onTextEdited: {
                SignIn.email = text;
                edited = true;
            }
            onAccepted: leave()
            Keys.onTabPressed: leave()
            Layout.fillWidth: true
        }
        TextField {
            id: username

            visible: form.registers && SignIn.asksForUsername
            placeholderText: qsTr("username")
            font: Type.font(Type.Title2)
            color: SignIn.usernameIsTaken ? Theme.red : Theme.accent
            text: SignIn.username
            inputMethodHints: Qt.ImhNoPredictiveText | Qt.ImhNoAutoUppercase
            onTextEdited: SignIn.username = text
            onAccepted: nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
            Layout.fillWidth: true
        }
        Label {
            visible: form.registers && SignIn.usernameIsTaken
            text: qsTr("This username is taken.")
            type: Type.Caption
            color: Theme.red
        }
        TextField {
            id: firstName

            visible: form.registers && SignIn.asksForFirstAndLastName
            placeholderText: qsTr("first name")
            font: Type.font(Type.Title2)
            text: SignIn.firstName
            onTextEdited: SignIn.firstName = text
            onAccepted: nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
            Layout.fillWidth: true
        }
        TextField {
            id: lastName

            visible: firstName.visible
            placeholderText: qsTr("last name")
            font: Type.font(Type.Title2)
            text: SignIn.lastName
            onTextEdited: SignIn.lastName = text
            onAccepted: nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
            Layout.fillWidth: true
        }
        TextField {
            id: name

            visible: form.registers && !SignIn.asksForFirstAndLastName
            placeholderText: qsTr("name")
            font: Type.font(Type.Title2)
            text: SignIn.name
            onTextEdited: SignIn.name = text
            onAccepted: nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
            Layout.fillWidth: true
        }
        PasswordRule {
            visible: SignIn.hasEmail && !SignIn.hasPassword && SignIn.accepted
        }
        RowLayout {
            visible: SignIn.hasEmail || !email.focus // there for whoever leaves an address unfinished

            PasswordField {
                id: password
            }
            Connections {
                target: password.field
                function onAccepted() {
                    if (!SignIn.hasEmail) // what is missing for Return to go on
                        email.forceActiveFocus(Qt.TabFocusReason);
                }
            }
            Button {
                visible: !form.registers
                look: Button.Lowkey
                padding: 4
                symbol: "questionmark"
                color: Theme.hierarchyLow
                Accessible.name: qsTr("Forgot password")
                onClicked: Router.open("auth/passwordResetCode")
            }
        }
        Acceptance {
            visible: form.registers && SignIn.hasEmail
        }
        Label {
            visible: form.registers && SignIn.hasEmail && form.missing.length > 0
            text: qsTr("Still missing: %1").arg(form.missing.join(", "))
            type: Type.Subheadline
            color: Theme.secondary
            wrapMode: Text.Wrap
            Layout.fillWidth: true
        }
    }

    Button {
        width: parent.width
        visible: SignIn.canProceed
        look: Button.Prominent
        text: form.registers ? qsTr("Create Account") : qsTr("Authenticate")
        trailingSymbol: "arrow.right"
        font: Type.font(Type.Title3)
        padding: 12
        busy: SignIn.action.running
        onClicked: SignIn.proceed()
    }
}

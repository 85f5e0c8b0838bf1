import QtQuick
import QtQuick.Layouts
import Tindrel.Account
import Tindrel.Services
import Tindrel.Ui

// Logging in and registering share one form, which asks for the e-mail first: that decides which of them it is. What is
// typed on before the service has answered is the password.
Column {
    id: form

    readonly property bool asksForEmail: SignIn.screen === "checkEmail"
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
    function begin() {
        seen.stop();
        const names = SignIn.asksForUsername ? username : SignIn.asksForFirstAndLastName ? firstName : name;
        const next = SignIn.screen === "registration" ? names : password.field;
        if (SignIn.screen === "checkEmail" || !SignIn.hasEmail) {
            email.forceActiveFocus();
        } else {
            next.forceActiveFocus();
            next.selectAll(); // what an earlier try left is typed over
        }
    }
    Component.onCompleted: begin()
    onAsksForEmailChanged: if (asksForEmail || !seen.running) begin()
    Connections {
        target: SignIn
        function onEmailLookedUp() { if (form.asksForEmail) seen.restart(); }
    }
    Timer { // whoever types on without a pause hasn't seen the names yet: that is no password of a new account
        id: seen

        property bool typedBefore: false

        function end() {
            stop();
            if (form.registers && typedBefore)
                SignIn.password = "";
        }

        interval: 400
        onTriggered: {
            end();
            if (form.registers && password.hasKeys)
                form.begin();
        }
    }

    SignInPanel {
        width: parent.width

        RowLayout {
            TextField {
                id: email

                property bool edited: false // since it was left

                // A name may be gone, or just have come, by the time the next letter is typed. The password stays.
                function leave() {
                    seen.stop(); // of an earlier answer
                    if (form.asksForEmail)
                        SignIn.proceed();
                    const next = edited || SignIn.isUndecided ? password.field : nextItemInFocusChain();
                    edited = false;
                    next.forceActiveFocus(Qt.TabFocusReason);
                }

                placeholderText: form.asksForEmail ? qsTr("Enter your email…") : qsTr("email")
                font: Type.font(Type.Title2)
                text: SignIn.email
                inputMethodHints: Qt.ImhEmailCharactersOnly | Qt.ImhNoAutoUppercase
                onTextEdited: {
                    SignIn.email = text;
                    edited = true;
                }
                onAccepted: if (text !== "") leave()
                Keys.enabled: text !== ""
                Keys.onTabPressed: leave()
                Layout.fillWidth: true
            }
            ProceedButton {
                visible: form.asksForEmail
                onClicked: email.leave()
            }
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
            visible: password.visible && !SignIn.hasPassword && SignIn.accepted
        }
        RowLayout {
            visible: SignIn.hasEmail && !form.asksForEmail || password.hasKeys

            PasswordField {
                id: password

                // Whoever leads them elsewhere has seen the names.
                onHasKeysChanged: if (!hasKeys && seen.running) seen.end()
            }
            Connections {
                target: password.field
                function onPressed() { if (seen.running) seen.end(); }
                function onTextEdited() {
                    seen.typedBefore = form.asksForEmail || seen.running;
                    if (seen.running)
                        seen.restart();
                }
                function onAccepted() {
                    if (!SignIn.hasEmail) // what is missing for Return to go on
                        email.forceActiveFocus(Qt.TabFocusReason);
                }
            }
            Button {
                visible: SignIn.screen === "login"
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
        visible: SignIn.canProceed && !form.asksForEmail
        look: Button.Prominent
        text: form.registers ? qsTr("Create Account") : qsTr("Authenticate")
        trailingSymbol: "arrow.right"
        font: Type.font(Type.Title3)
        padding: 12
        busy: SignIn.action.running
        onClicked: SignIn.proceed()
    }
}

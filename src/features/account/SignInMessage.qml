import QtQuick
import QtQuick.Layouts
import Tindrel.Account
import Tindrel.Services
import Tindrel.Ui

// What went wrong, in plain words: with this step, or with the last session.
ColumnLayout {
    readonly property bool fromLastSession: SignIn.action.error === "" && SignIn.screen === "checkEmail"

    spacing: Theme.spacing
    visible: message.text !== ""

    Label {
        id: message

        text: parent.fromLastSession ? Session.problem : SignIn.action.error
        color: Theme.red
        wrapMode: Text.Wrap
        Layout.fillWidth: true
        Accessible.role: Accessible.AlertMessage
        Accessible.name: text
    }
    Button {
        visible: parent.fromLastSession && Session.canRetry
        text: qsTr("Try again")
        symbol: "arrow.clockwise"
        onClicked: Session.retry()
    }
}

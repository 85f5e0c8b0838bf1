import QtQuick
import Tindrel.Account
import Tindrel.Services
import Tindrel.Ui

// What went wrong, in plain words: with this step, or with the last session.
Column {
    readonly property bool fromLastSession: SignIn.action.error === "" && SignIn.screen === "checkEmail"

    spacing: Theme.spacing
    visible: message.text !== ""

    Label {
        id: message

        width: parent.width
        text: parent.fromLastSession ? Session.problem : SignIn.action.error
        color: Theme.red
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
        Accessible.role: Accessible.AlertMessage
        Accessible.name: text
    }
    Button {
        anchors.horizontalCenter: parent.horizontalCenter
        visible: parent.fromLastSession && Session.canRetry
        text: qsTr("Try again")
        symbol: "arrow.clockwise"
        onClicked: Session.retry()
    }
}

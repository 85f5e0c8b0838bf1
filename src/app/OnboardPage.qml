import QtQuick
import Tindrel.Services
import Tindrel.Ui

// Where one begins anew, after the account was deleted.
Item {
    Column {
        anchors.centerIn: parent
        spacing: 2 * Theme.padding

        Logo {
            anchors.horizontalCenter: parent.horizontalCenter
            height: 42
        }
        Button {
            anchors.horizontalCenter: parent.horizontalCenter
            text: qsTr("Authenticate")
            look: Button.Prominent
            trailingSymbol: "arrow.right"
            onClicked: Router.open("auth/login")
        }
    }
}

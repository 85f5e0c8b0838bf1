import QtQuick
import Tindrel.Services
import Tindrel.Ui

// Shown while the last session is looked up.
Item {
    Logo {
        id: logo

        anchors.centerIn: parent
        height: 42
        scale: entering.running ? 0.92 : 1

        Accessible.role: Accessible.Button
        Accessible.name: qsTr("Sign in")
        Accessible.onPressAction: Router.open("auth/checkEmail")

        TapHandler {
            onTapped: Router.open("auth/checkEmail")
        }
        NumberMotion on scale { id: entering; from: 0.92; to: 1; curve: Motion.smooth }
    }
}

import QtQuick
import Tindrel.Account
import Tindrel.Ui

// The arrow that goes on to the next step, once everything for it is there.
Button {
    id: button

    look: Button.Icon
    symbol: "arrow.right"
    color: Theme.accent
    opacity: SignIn.canProceed ? 1 : 0
    enabled: SignIn.canProceed && !busy
    busy: SignIn.action.running
    Accessible.name: qsTr("Continue")
    onClicked: SignIn.proceed()

    Shortcut {
        sequences: ["Ctrl+Return", "Ctrl+Enter"]
        enabled: button.enabled
        onActivated: button.clicked()
    }
    Behavior on opacity { NumberMotion { curve: Motion.smooth } }
}

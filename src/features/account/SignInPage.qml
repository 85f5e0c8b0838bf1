import QtQuick
import Tindrel.Account
import Tindrel.Services
import Tindrel.Ui

// The screens of signing in: the word mark, and below it the panel of the current step.
Item {
    id: page

    component Entrance: OnAppearAnimation { // over within half a second: nobody waits to type
        duration: 0
        response: 0.34
    }

    readonly property var panels: ({
        checkEmail: emailPanel,
        login: accountForm,
        registration: accountForm,
        passwordResetCode: resetCodePanel,
        passwordReset: newPasswordPanel
    })

    Lazy {
        anchors.fill: parent
        active: Onboarding.shown

        OnboardingPageView {
            anchors.fill: parent
        }
    }
    PlayerView {
        id: introduction

        anchors.fill: parent
        videoURL: Links.introduction
        videoGravity: Image.PreserveAspectCrop
        isMuted: true
        showsPlaybackControls: false
        visible: error === "" && !Onboarding.shown
        opacity: lastPlayInSeconds > 0 ? 1 : 0

        Behavior on opacity { NumberMotion { curve: Motion.fade } }
    }
    Rectangle {
        anchors.fill: parent
        visible: introduction.visible
        opacity: 0.4 * introduction.opacity
        color: Theme.background // keeps the word mark readable
    }

    onHeightChanged: Qt.callLater(steps.centre) // qmllint disable
    Column {
        id: steps

        // In the middle when the page opens. What grows while somebody types grows downwards, until there is no room.
        readonly property real lowest: page.height - height - 2 * Theme.padding

        function centre() {
            y = Math.round((page.height - height) / 2);
        }

        anchors.horizontalCenter: parent.horizontalCenter
        onLowestChanged: if (y > lowest) centre()
        visible: !Onboarding.shown
        width: Math.min(424, parent.width - 2 * Theme.padding)
        spacing: Theme.padding

        Entrance {
            anchors.horizontalCenter: parent.horizontalCenter

            Logo {
                height: 36
            }
        }
        Item {
            width: 1
            height: Theme.spacing
        }
        Loader {
            width: parent.width
            focus: true
            sourceComponent: page.panels[SignIn.screen]
        }
    }

    Component {
        id: emailPanel

        Entrance {
            duration: 0.1

            EmailPanel {
                width: parent.width
                focus: true
            }
        }
    }
    Component {
        id: accountForm
        AccountForm {}
    }
    Component {
        id: resetCodePanel
        ResetCodePanel {}
    }
    Component {
        id: newPasswordPanel
        NewPasswordPanel {}
    }
}

import QtQuick
import Tindrel.App
import Tindrel.Services
import Tindrel.Ui

// What tells the user something, whatever the window shows, from back to front.
Item {
    Loader { // only then the animation's module is read
        anchors.centerIn: parent
        active: opacity > 0
        opacity: Presenter.insight === Presenter.NoInsight ? 0 : 1
        source: "InsightPanel.qml"

        Behavior on opacity { NumberMotion { curve: Motion.smooth } }
    }
    NotificationLayer {
        anchors.fill: parent
    }
    AnimatedVisibility {
        anchors.fill: parent
        shown: Presenter.loadIndefinite

        FullScreenSpinner {
            anchors.fill: parent
            Accessible.role: Accessible.Graphic
            Accessible.name: qsTr("Busy")
        }
    }
    Layer {
        shown: JobBoard.uploading
        usable: !Presenter.questionWaits
        dimmed: true
        view: "RunningUploads"
    }
    Layer {
        shown: Presenter.toastShown
        dimmed: Presenter.questionWaits
        takesKeys: Presenter.questionWaits // a message leaves them to the page
        name: qsTr("Close message")
        onClickedOutside: Presenter.dismissToast()
        view: "ToastPanel"
    }
}

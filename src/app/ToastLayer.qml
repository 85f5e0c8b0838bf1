import QtQuick
import Tindrel.App
import Tindrel.Services
import Tindrel.Ui

// The current message or question. A click beside it closes it.
Layer {
    id: toasts

    shown: Presenter.toastShown
    dimmed: Presenter.questionWaits
    name: qsTr("Close message")
    onClickedOutside: Presenter.dismissToast()

    content: FloatingPanel {
        width: Math.min(Math.max(view.implicitWidth, 420), 544)
        height: view.implicitHeight
        color: Theme.surface

        ToastView {
            id: view

            anchors.fill: parent
            toast: Presenter.toast
            onAnswered: answer => Presenter.answerToast(answer)
            onCancelled: Presenter.dismissToast()
        }
    }
}

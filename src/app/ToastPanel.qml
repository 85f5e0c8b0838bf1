import QtQuick
import Tindrel.App
import Tindrel.Services
import Tindrel.Ui

// The current message or question.
FloatingPanel {
    width: Math.min(Math.max(view.implicitWidth, 420), 544)
    height: view.implicitHeight
    color: Theme.surface

    ToastView {
        id: view

        anchors.fill: parent
        focus: true
        toast: Presenter.toast
        onAnswered: answer => Presenter.answerToast(answer)
        onCancelled: Presenter.dismissToast()
    }
}

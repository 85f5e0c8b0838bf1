import QtQuick
import Tindrel.App
import Tindrel.Services
import Tindrel.Ui

// The current message or question.
FloatingPanel {
    title: Presenter.toast.headline || Presenter.toast.message
    description: Presenter.toast.headline === "" ? "" : Presenter.toast.message
    width: Math.min(Math.max(view.implicitWidth, 420), 544)
    height: Math.min(view.implicitHeight, Window.height - PageMargins.top - PageMargins.bottom)
    color: Theme.surface

    Connections { // one question follows another: each begins with an empty field, and is read out
        target: Presenter
        function onToastBegan() {
            view.active = false;
            view.active = true;
        }
    }
    KeepsKeys {
        place: view
        enabled: Presenter.questionWaits
    }
    Loader {
        id: view

        anchors.fill: parent
        focus: true
        sourceComponent: ToastView {
            focus: true
            toast: Presenter.toast
            onAnswered: answer => Presenter.answerToast(answer)
            onCancelled: Presenter.dismissToast()
        }
    }
}

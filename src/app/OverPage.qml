import QtQuick
import Tindrel.App
import Tindrel.Services
import Tindrel.Ui

// What lies over the page, from back to front. Keys and clicks reach only what is on top.
Item {
    id: layers

    readonly property bool covered: Presenter.covered || Presenter.studioOpen || Presenter.paletteOpen
                                    || JobBoard.uploading

    Layer {
        shown: Presenter.studioOpen
        name: qsTr("Close panel")
        usable: !Presenter.covered && !Presenter.paletteOpen
        onClickedOutside: Presenter.dismissStudio()
        view: "StudioPanel"
    }
    JobList {
        anchors { left: parent.left; bottom: parent.bottom; margins: 9 }
        width: Math.min(368, PageMargins.besideTabs - 18)
    }
    Layer {
        shown: Presenter.paletteOpen
        name: qsTr("Close command palette")
        usable: !Presenter.covered
        onClickedOutside: Presenter.paletteOpen = false
        view: "CommandPanel"
    }
    Layer {
        shown: Presenter.sheetShown
        dimmed: true
        name: Presenter.sheetDismissable ? qsTr("Close form") : ""
        usable: !Presenter.overlayShown && !Presenter.questionWaits
        onClickedOutside: if (Presenter.sheetDismissable) Presenter.closeSheet()
        view: "SheetPanel"
    }
    OverlayLayer {
        anchors.fill: parent
    }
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
    Layer {
        shown: Presenter.toastShown
        dimmed: Presenter.questionWaits
        takesKeys: Presenter.questionWaits // a message leaves them to the page
        name: qsTr("Close message")
        onClickedOutside: Presenter.dismissToast()
        view: "ToastPanel"
    }
    AnimatedVisibility {
        anchors.fill: parent
        shown: Presenter.loadIndefinite

        FullScreenSpinner {
            anchors.fill: parent
            Accessible.role: Accessible.Indicator
            Accessible.name: qsTr("Busy")
        }
    }
    Layer {
        shown: JobBoard.uploading
        dimmed: true
        view: "RunningUploads"
    }
}

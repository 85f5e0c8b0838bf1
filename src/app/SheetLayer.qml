import QtQuick
import Tindrel.App
import Tindrel.Services
import Tindrel.Ui

// A form in the middle of the window. The page waits until it is done.
Layer {
    id: sheets

    shown: Presenter.sheetShown
    dimmed: true
    name: Presenter.sheetDismissable ? qsTr("Close form") : ""
    usable: !Presenter.overlayShown && !Presenter.questionWaits
    onClickedOutside: if (Presenter.sheetDismissable) Presenter.closeSheet()

    content: FloatingPanel {
        id: ground

        width: form.item?.implicitWidth ?? 0
        height: Math.min(form.item?.implicitHeight ?? 0, sheets.height - PageMargins.top - PageMargins.bottom)
        color: Theme.surface
        layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software
        layer.effect: Rounded { radius: Theme.mediumRadius } // also around documents

        Loader {
            id: form

            anchors.fill: parent
            focus: true
            source: Pages.view("sheet/" + Presenter.sheet.name)
        }
    }
}

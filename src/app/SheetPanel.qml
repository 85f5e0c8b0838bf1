import QtQuick
import Tindrel.App
import Tindrel.Services
import Tindrel.Ui

// The ground of a form, which says how large it wants to be. In whole pixels: its layer would blur the text.
FloatingPanel {
    readonly property var content: form.item

    title: content?.title ?? ""
    largestHeight: content?.largestHeight ?? 0
    width: Math.ceil(content?.implicitWidth ?? 0)
    height: Math.ceil(Math.min(content?.implicitHeight ?? 0, Window.height - PageMargins.top - PageMargins.bottom))
    color: Theme.surface
    layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software
    layer.effect: Rounded { radius: Theme.mediumRadius } // also around documents

    KeepsKeys { // one form follows another
        place: form
    }
    Loader {
        id: form

        anchors.fill: parent
        focus: true
        source: Pages.view("sheet/" + Presenter.sheet.name)
    }
}

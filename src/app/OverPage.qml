import QtQuick
import Tindrel.App
import Tindrel.Services

// What lies over the page, from back to front; what tells the user something lies above it. Keys and clicks reach only
// what is on top.
Item {
    id: layers

    readonly property bool covered: Presenter.covered || Presenter.studio.isOpen || Presenter.paletteOpen
                                    || JobBoard.uploading

    Layer {
        shown: Presenter.studio.isOpen
        name: qsTr("Close panel")
        usable: !Presenter.covered && !Presenter.paletteOpen
        onClickedOutside: Presenter.studio.dismiss()
        view: "StudioPanel"
    }
    JobList {
        anchors { left: parent.left; bottom: parent.bottom; margins: 9 }
        side: 0
    }
    JobList {
        anchors { right: parent.right; bottom: parent.bottom; margins: 9 }
        side: 1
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
}

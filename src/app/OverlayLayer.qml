import QtQuick
import Tindrel.Services
import Tindrel.Ui

// A web page, a document, a picture or a video over the whole window.
Item {
    id: overlays

    readonly property bool shown: Presenter.overlayShown
    readonly property int mode: Presenter.overlay.mode

    opacity: shown ? 1 : 0
    visible: opacity > 0
    enabled: shown && !Presenter.questionWaits

    Behavior on opacity { NumberMotion { curve: Motion.smooth } }

    Rectangle {
        anchors.fill: parent
        color: Theme.background
    }
    MouseArea {
        anchors.fill: parent
        hoverEnabled: true
        onWheel: wheel => wheel.accepted = true
    }
    Loader {
        anchors.fill: parent
        active: overlays.visible
        focus: overlays.shown
        sourceComponent: overlays.mode === Overlay.Website ? website
                         : overlays.mode === Overlay.Video ? video : document
    }

    Component {
        id: website

        WebView {
            url: Presenter.overlay.url
            onClosed: Presenter.closeOverlay()
        }
    }
    Component {
        id: document

        PdfView {
            url: Presenter.overlay.url
            image: Presenter.overlay.image
            continuous: Presenter.overlay.mode === Overlay.Pdf
        }
    }
    Component {
        id: video

        PlayerView {
            videoURL: Presenter.overlay.url
        }
    }

    Button {
        x: Theme.padding
        y: Theme.padding
        visible: overlays.mode !== Overlay.Website // which has its own
        look: Button.Icon
        symbol: "xmark"
        color: Theme.accent
        Accessible.name: qsTr("Close")
        onClicked: Presenter.closeOverlay()
    }
    Shortcut {
        sequences: overlays.mode === Overlay.PdfImage ? ["Ctrl+Escape", "Ctrl+O"] : ["Ctrl+Escape"]
        enabled: overlays.enabled && (overlays.mode === Overlay.Pdf || overlays.mode === Overlay.PdfImage)
        onActivated: Presenter.closeOverlay()
    }
}

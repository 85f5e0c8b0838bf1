import QtQuick
import Tindrel.Services
import Tindrel.Ui

// A web page, a document, a picture or a video over the whole window.
Item {
    id: overlays

    readonly property bool shown: Presenter.overlayShown
    readonly property int mode: Presenter.overlay.mode

    // Files of their own: the web engine and the players are loaded with the first of each.
    readonly property var views: ({
        [Overlay.Website]: "WebsiteOverlay.qml",
        [Overlay.Pdf]: "DocumentOverlay.qml",
        [Overlay.PdfImage]: "DocumentOverlay.qml",
        [Overlay.Video]: "VideoOverlay.qml"
    })

    opacity: shown ? 1 : 0
    visible: opacity > 0
    enabled: shown && !Presenter.questionWaits

    Behavior on opacity { NumberMotion { curve: Motion.smooth } }
    Keys.onPressed: event => ScrollKeys.scroll(event, content)

    OnScreen {
        item: overlays
        covers: overlays.opacity === 1
    }
    Rectangle {
        anchors.fill: parent
        color: overlays.mode === Overlay.Video ? "black" : Theme.background // a film stands in a dark room
    }
    MouseArea {
        anchors.fill: parent
        hoverEnabled: true
        onWheel: wheel => wheel.accepted = true
    }
    KeepsKeys {
        place: content
    }
    Loader {
        id: content

        anchors.fill: parent
        active: overlays.visible
        source: overlays.views[overlays.mode] ?? ""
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

import QtQuick
import Tindrel.Services
import Tindrel.Ui

// A web page, a document, a picture or a video over the whole window.
Item {
    id: layer

    readonly property bool shown: Presenter.overlayShown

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
        active: layer.visible
        focus: layer.shown
    }
}

import QtQuick
import Tindrel.Ui

// The film of a `PlayerView` in a small window that stays on top of all others. Closed, it gives the film back.
Window {
    id: window

    required property var page // the PlayerView
    required property var pageWindow // around it

    flags: Qt.Window | Qt.WindowStaysOnTopHint
    transientParent: null // it stays when the page's window is put away, and goes when that one is closed
    title: qsTr("Video")
    color: "black"
    width: 400
    height: film.implicitHeight > 0 ? width * film.implicitHeight / film.implicitWidth : 225
    minimumWidth: 240
    minimumHeight: 135
    visible: pageWindow.visible
    onClosing: {
        page.startVideoAtSeconds = film.lastPlayInSeconds;
        page.isPlaying = film.isPlaying;
        page.isInWindow = false;
    }

    PlayerView {
        id: film

        anchors.fill: parent
        focus: true
        videoURL: window.page.videoURL
        loop: window.page.loop
        Keys.onEscapePressed: window.close()
        Component.onCompleted: {
            startVideoAtSeconds = window.page.lastPlayInSeconds;
            isPlaying = window.page.isPlaying;
            isMuted = window.page.isMuted;
            volume = window.page.volume;
        }
    }
}

import QtQuick
import Tindrel.Ui

// A video that fills the page, again and again, without a sound.
PlayerView {
    property bool shown: false
    property bool hasPicture: false

    opacity: shown && hasPicture ? 1 : 0
    isMuted: true
    showsPlaybackControls: false
    videoGravity: Image.PreserveAspectCrop
    onVideoURLChanged: hasPicture = false
    onLastPlayInSecondsChanged: if (lastPlayInSeconds > 0) hasPicture = true

    Behavior on opacity { NumberMotion { curve: Motion.smooth } }
}

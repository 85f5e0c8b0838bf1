import QtMultimedia
import QtQuick
import Tindrel.Ui

// Plays a video. The controls change `isPlaying`, `isMuted` and `volume`, which keep their values when another video
// comes.
FocusScope {
    id: view

    property url videoURL
    property bool isPlaying: true
    property bool isMuted: false
    property real volume: 1
    property bool loop: true
    property bool showsPlaybackControls: true
    property int videoGravity: VideoOutput.PreserveAspectFit
    property real radius: 0
    property real startVideoAtSeconds: 0 // a wish: goes back to 0 once it is fulfilled

    readonly property real lastPlayInSeconds: player.position / 1000
    readonly property real durationInSeconds: player.duration / 1000
    readonly property string error: player.errorString
    readonly property bool isLoaded: player.mediaStatus >= MediaPlayer.LoadedMedia
                                     && player.mediaStatus <= MediaPlayer.EndOfMedia

    function seek(seconds: real) {
        player.position = Math.max(0, Math.min(seconds * 1000, player.duration));
    }
    function skipForward(seconds: real) { seek(lastPlayInSeconds + seconds) }
    function skipBack(seconds: real) { seek(lastPlayInSeconds - seconds) }

    function applyPlayingState() {
        if (!isLoaded)
            return;
        if (startVideoAtSeconds !== 0) {
            seek(startVideoAtSeconds);
            startVideoAtSeconds = 0;
        }
        if (isPlaying)
            player.play();
        else
            player.pause();
    }

    onIsPlayingChanged: applyPlayingState()
    onStartVideoAtSecondsChanged: if (startVideoAtSeconds !== 0) applyPlayingState()
    onIsLoadedChanged: applyPlayingState()

    implicitWidth: output.implicitWidth
    implicitHeight: output.implicitHeight
    activeFocusOnTab: showsPlaybackControls
    Accessible.role: Accessible.Graphic
    Accessible.name: qsTr("Video")
    Keys.onSpacePressed: isPlaying = !isPlaying

    layer.enabled: radius > 0 && GraphicsInfo.api !== GraphicsInfo.Software
    layer.effect: Rounded { radius: view.radius }

    MediaPlayer {
        id: player
        source: view.videoURL
        loops: view.loop ? MediaPlayer.Infinite : 1
        videoOutput: output
        audioOutput: AudioOutput {
            muted: view.isMuted
            volume: view.volume
        }
        onMediaStatusChanged: if (mediaStatus === MediaPlayer.EndOfMedia && !view.loop) view.isPlaying = false
    }

    VideoOutput {
        id: output
        anchors.fill: parent
        fillMode: view.videoGravity
    }

    Label {
        anchors.centerIn: parent
        width: parent.width - 2 * Theme.padding
        visible: view.error !== ""
        text: view.error
        color: Theme.secondary
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
    }

    PlayerControls {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.spacing }
        view: view
        visible: opacity > 0
        opacity: view.showsPlaybackControls && (hover.hovered || view.activeFocus || !view.isPlaying) ? 1 : 0
        Behavior on opacity { NumberMotion { curve: Motion.smooth } }
    }

    HoverHandler { id: hover }
}

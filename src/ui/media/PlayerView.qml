pragma ComponentBehavior: Bound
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
    property bool allowsPictureInPicturePlayback: false // in a small window, by a button of the controls
    property bool isInWindow: false
    property int videoGravity: VideoOutput.PreserveAspectFit
    property real radius: 0
    property real startVideoAtSeconds: 0 // a wish: goes back to 0 once it is fulfilled

    readonly property real lastPlayInSeconds: player.position / 1000 // qmllint disable
    readonly property real durationInSeconds: player.duration / 1000 // qmllint disable
    readonly property string error: fetched.error || player.errorString
    readonly property bool isLoading: error === "" && String(videoURL) !== ""
                                      && (String(fetched.file) === "" || player.mediaStatus === MediaPlayer.LoadingMedia)

    function fetch() { fetched.fetch() }

    function seek(seconds: real) {
        player.position = 1000 * Math.max(0, Math.min(seconds, durationInSeconds));
    }
    function skipForward(seconds: real) { seek(lastPlayInSeconds + seconds) }
    function skipBack(seconds: real) { seek(lastPlayInSeconds - seconds) }

    function applyPlayingState() {
        if (player.mediaStatus < MediaPlayer.LoadedMedia || player.mediaStatus === MediaPlayer.InvalidMedia)
            return;
        if (isPlaying && player.mediaStatus === MediaPlayer.EndOfMedia)
            seek(0);
        else if (startVideoAtSeconds !== 0)
            seek(startVideoAtSeconds);
        startVideoAtSeconds = 0;
        if (isPlaying && !isInWindow)
            player.play();
        else if (player.mediaStatus !== MediaPlayer.EndOfMedia)
            player.pause();
    }

    function finish() {
        if (loop)
            applyPlayingState();
        else
            isPlaying = false;
    }

    onIsPlayingChanged: applyPlayingState()
    onIsInWindowChanged: {
        small.setSource(isInWindow ? "PlayerWindow.qml" : "", { page: view, pageWindow: Window.window });
        applyPlayingState();
    }
    onStartVideoAtSecondsChanged: if (startVideoAtSeconds !== 0) applyPlayingState()

    implicitWidth: output.implicitWidth
    implicitHeight: output.implicitHeight
    activeFocusOnTab: showsPlaybackControls
    Accessible.role: Accessible.Graphic
    Accessible.name: qsTr("Video")
    Keys.onSpacePressed: isPlaying = !isPlaying

    // The player opens an address on the main thread: a slow server would hold up the window.
    FetchedFile {
        id: fetched
        isFilm: true
        isPreview: !view.showsPlaybackControls
        source: view.videoURL
    }
    Timer {
        interval: 10000
        running: view.visible && fetched.offline
        onTriggered: fetched.fetch()
    }
    MediaPlayer {
        id: player
        source: fetched.file
        videoOutput: output
        audioOutput: devices.audioOutputs.length > 0 ? sound : null // or it would wait for one
        onMediaStatusChanged: {
            if (mediaStatus === MediaPlayer.LoadedMedia)
                view.applyPlayingState();
            else if (mediaStatus === MediaPlayer.EndOfMedia)
                Qt.callLater(view.finish); // qmllint disable
        }
    }

    MediaDevices { id: devices }
    AudioOutput {
        id: sound
        muted: view.isMuted
        volume: view.volume
    }
    VideoOutput {
        id: output
        anchors.fill: parent
        visible: !view.isInWindow
        fillMode: view.videoGravity
        layer.enabled: view.radius > 0 && GraphicsInfo.api !== GraphicsInfo.Software
        layer.effect: Rounded { radius: view.radius }
    }

    Loader { id: small }

    Rectangle { // one of many has no room for more
        anchors.fill: parent
        visible: view.error !== "" && !view.showsPlaybackControls
        radius: view.radius
        color: Theme.backgroundOff

        Label {
            anchors { fill: parent; margins: Theme.padding }
            text: view.error
            color: Theme.secondary
            horizontalAlignment: Text.AlignHCenter
            verticalAlignment: Text.AlignVCenter
            wrapMode: Text.Wrap
        }
    }
    Lazy {
        anchors.centerIn: parent
        active: view.showsPlaybackControls
        PlayerNotice { player: view }
    }

    PlayerControls {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.spacing }
        view: view
        visible: opacity > 0
        opacity: view.showsPlaybackControls && view.durationInSeconds > 0 && !view.isInWindow
                 && (hover.hovered || view.activeFocus || !view.isPlaying) ? 1 : 0
        Behavior on opacity { NumberMotion { curve: Motion.smooth } }
    }

    HoverHandler { id: hover }
    TapHandler {
        enabled: view.showsPlaybackControls
        onTapped: view.forceActiveFocus()
    }
}

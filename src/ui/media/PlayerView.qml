pragma ComponentBehavior: Bound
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
    property int videoGravity: Image.PreserveAspectFit // or Image.PreserveAspectCrop
    property real radius: 0
    property real startVideoAtSeconds: 0 // a wish: goes back to 0 once it is fulfilled

    readonly property real lastPlayInSeconds: film.position
    readonly property real durationInSeconds: film.duration
    readonly property string error: fetched.error || film.error
    readonly property bool isLoading: error === "" && String(videoURL) !== "" && !film.isReady

    function fetch() { fetched.fetch() }

    function seek(seconds: real) { film.position = Math.max(0, Math.min(seconds, film.duration)) }
    function skipForward(seconds: real) { seek(lastPlayInSeconds + seconds) }
    function skipBack(seconds: real) { seek(lastPlayInSeconds - seconds) }

    function seekToStart() {
        if (startVideoAtSeconds === 0 || !film.isReady)
            return;
        seek(startVideoAtSeconds);
        startVideoAtSeconds = 0;
    }

    onStartVideoAtSecondsChanged: seekToStart()
    onIsMutedChanged: if (!isMuted && volume === 0) volume = 1
    onIsInWindowChanged: small.setSource(isInWindow ? "PlayerWindow.qml" : "", { page: view, pageWindow: Window.window })

    implicitWidth: film.implicitWidth
    implicitHeight: film.implicitHeight
    activeFocusOnTab: showsPlaybackControls
    Accessible.role: Accessible.Graphic
    Accessible.name: qsTr("Video")
    Keys.onSpacePressed: isPlaying = !isPlaying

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
    FilmView {
        id: film

        anchors.fill: parent
        visible: !view.isInWindow
        source: fetched.file
        playing: view.isPlaying && !view.isInWindow
        muted: view.isMuted
        volume: view.volume
        crop: view.videoGravity === Image.PreserveAspectCrop
        layer.enabled: view.radius > 0 && GraphicsInfo.api !== GraphicsInfo.Software
        layer.effect: Rounded { radius: view.radius }
        onIsReadyChanged: view.seekToStart()
        onEnded: if (!view.loop) view.isPlaying = false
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

    Lazy { // they follow the film, which a screen reader is told
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.spacing }
        active: opacity > 0
        opacity: view.showsPlaybackControls && view.durationInSeconds > 0 && !view.isInWindow
                 && (hover.hovered || view.activeFocus || !view.isPlaying) ? 1 : 0
        Behavior on opacity { NumberMotion { curve: Motion.smooth } }

        PlayerControls {
            anchors.fill: parent
            player: view
        }
    }

    HoverHandler { id: hover }
    TapHandler {
        enabled: view.showsPlaybackControls
        onTapped: view.forceActiveFocus()
    }
}

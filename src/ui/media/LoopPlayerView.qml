import QtMultimedia
import QtQuick

// Shows videos one after the other, again and again, without controls.
VideoOutput {
    id: view

    property list<url> urls
    property int index: 0

    fillMode: VideoOutput.PreserveAspectCrop

    MediaPlayer {
        id: player
        source: view.urls.length > 0 ? view.urls[view.index % view.urls.length] : ""
        loops: view.urls.length > 1 ? 1 : MediaPlayer.Infinite
        videoOutput: view
        audioOutput: AudioOutput {}
        onMediaStatusChanged: {
            if (mediaStatus === MediaPlayer.EndOfMedia)
                view.index = (view.index + 1) % view.urls.length;
            else if (mediaStatus === MediaPlayer.LoadedMedia)
                play();
        }
    }
}

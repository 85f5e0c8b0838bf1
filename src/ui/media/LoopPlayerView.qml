import QtMultimedia
import QtQuick
import Tindrel.Ui

// Shows videos one after the other, again and again, without controls.
VideoOutput {
    id: view

    property list<url> urls
    property int index: 0

    function showNext() {
        index = (index + 1) % urls.length;
        player.position = 0;
        player.play();
    }

    fillMode: VideoOutput.PreserveAspectCrop

    FetchedFile {
        id: fetched
        isFilm: true
        isPreview: true
        source: view.urls.length > 0 ? view.urls[view.index % view.urls.length] : ""
    }
    MediaDevices { id: devices }
    AudioOutput { id: sound }
    MediaPlayer {
        id: player
        source: fetched.file
        videoOutput: view
        audioOutput: devices.audioOutputs.length > 0 ? sound : null // or it would wait for one
        onMediaStatusChanged: {
            if (mediaStatus === MediaPlayer.EndOfMedia)
                Qt.callLater(view.showNext); // qmllint disable
            else if (mediaStatus === MediaPlayer.LoadedMedia)
                play();
        }
    }
}

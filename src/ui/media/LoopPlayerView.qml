import QtQuick
import Tindrel.Ui

// Shows videos one after the other, again and again, without controls.
FilmView {
    id: view

    property list<url> urls
    property int index: 0

    source: fetched.file
    playing: true
    crop: true
    onEnded: index = (index + 1) % urls.length

    FetchedFile {
        id: fetched
        isFilm: true
        isPreview: true
        source: view.urls.length > 0 ? view.urls[view.index % view.urls.length] : ""
    }
}

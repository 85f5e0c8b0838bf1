import QtQuick
import Tindrel.Services
import Tindrel.Ui

// The page of the current route. It stays while only its mode changes.
Item {
    id: pages

    readonly property url view: Pages.view(Router.path)

    onViewChanged: if (String(view) === "") console.warn("No view for", Router.path, "stands in app/page_table.cpp")
    Keys.onPressed: event => ScrollKeys.scroll(event, loader)

    KeepsKeys { // typing goes on where it was
        place: loader
    }
    MouseArea { // a page may take these buttons for itself
        anchors.fill: parent
        acceptedButtons: Qt.BackButton | Qt.ForwardButton
        onClicked: event => event.button === Qt.BackButton ? Router.goBack() : Router.goForward()
    }
    Loader {
        id: loader

        anchors.fill: parent
        focus: true
        source: pages.view
        Accessible.role: Accessible.Pane // read out where nothing on the page has the keys
        Accessible.name: Router.title
        onLoaded: entrance.restart()
    }

    ParallelAnimation {
        id: entrance

        NumberMotion { target: loader; property: "opacity"; from: 0; to: 1; curve: Motion.smooth }
        NumberMotion { target: loader; property: "scale"; from: 0.98; to: 1; curve: Motion.smooth }
    }
}

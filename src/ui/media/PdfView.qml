import QtQuick
import Tindrel.Ui

// Shows a document, or an image as its only page, as wide as the view. Text can be selected; a link to the web only
// reports that it was chosen.
Item {
    id: view

    property url url // a file or a web address
    property var image // a QImage, where there is no document
    property bool continuous: true // all pages below each other; otherwise one at a time
    property int columns: 1 // pages side by side

    readonly property bool hasDocument: String(url) !== ""
    readonly property var document: pages.item // a PdfPages, once it is loaded
    readonly property string error: file.error || (document ? document.error : "")

    signal linkActivated(url link)

    FetchedFile {
        id: file
        source: view.url
    }

    // A file of its own: nobody else waits for the module that reads documents.
    Loader {
        id: pages
        anchors.fill: parent
        active: String(file.file) !== ""
        visible: view.error === ""
        source: "PdfPages.qml"
        onLoaded: {
            item.source = Qt.binding(() => file.file);
            item.continuous = Qt.binding(() => view.continuous);
            item.columns = Qt.binding(() => view.columns);
            item.linkActivated.connect(view.linkActivated);
        }
    }

    ZoomView {
        anchors.fill: parent
        visible: !view.hasDocument
        focus: visible
        image: view.image
    }

    Spinner {
        anchors.centerIn: parent
        visible: view.hasDocument && view.error === "" && !pages.active
    }

    Column {
        anchors.centerIn: parent
        visible: view.error !== ""
        spacing: Theme.padding

        Label {
            width: Math.min(implicitWidth, view.width - 2 * Theme.padding)
            text: qsTr("The document could not be opened.") + "\n" + view.error
            color: Theme.secondary
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
        }
        Button {
            anchors.horizontalCenter: parent.horizontalCenter
            text: qsTr("Try Again")
            symbol: "arrow.clockwise"
            onClicked: {
                pages.active = false;
                pages.active = Qt.binding(() => String(file.file) !== "");
                file.fetch();
            }
        }
    }
}

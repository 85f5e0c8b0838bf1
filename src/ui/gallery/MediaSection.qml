pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

ColumnLayout {
    id: section

    readonly property url samplePicture: Qt.resolvedUrl("gallery/landscape.jpg")

    readonly property url sampleVideo: Qt.resolvedUrl("gallery/clip.mp4")

    Layout.fillWidth: true
    spacing: 32

    GallerySection {
        title: "Pictures"

        Picture { width: 240; height: 160; radius: Theme.mediumRadius; source: section.samplePicture }
        Picture { width: 120; height: 160; radius: Theme.mediumRadius; source: section.samplePicture }
        Picture { width: 240; height: 160; crop: false; radius: Theme.mediumRadius; source: section.samplePicture }
        Picture { width: 120; height: 160; radius: Theme.mediumRadius; source: "file:///missing.png" }
        Picture { width: 120; height: 160; radius: Theme.mediumRadius }
    }

    GallerySection {
        title: "Videos, documents, web pages"

        PlayerView {
            width: 360
            height: 240
            radius: Theme.mediumRadius
            isPlaying: false
            videoURL: section.sampleVideo
        }
        LoopPlayerView { width: 180; height: 240; urls: [section.sampleVideo] }
        PdfView { width: 360; height: 240; url: Qt.resolvedUrl("gallery/document.pdf") }
        Lazy {
            id: page
            active: false
            visible: active
            implicitWidth: 480
            implicitHeight: 240

            WebView {
                anchors.fill: parent
                url: "data:text/html,<title>A page</title><h1>A page</h1>"
                onClosed: page.active = false
            }
        }
        Button { visible: !page.active; text: "Open a web page"; onClicked: page.active = true }
    }
}

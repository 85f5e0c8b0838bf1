pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

ColumnLayout {
    id: section

    readonly property url samplePicture: Qt.resolvedUrl("gallery/landscape.jpg")
    readonly property url sampleVideo: Qt.resolvedUrl("gallery/clip.mp4")

    Layout.fillWidth: true
    spacing: 36

    GallerySection {
        title: "Pictures"

        Specimen {
            name: "Picture"
            Picture { width: 240; height: 160; radius: Theme.mediumRadius; source: section.samplePicture }
            Picture { width: 120; height: 160; radius: Theme.mediumRadius; source: section.samplePicture }
        }
        Specimen {
            name: "Whole"
            Picture { width: 160; height: 160; crop: false; radius: Theme.mediumRadius; source: section.samplePicture }
        }
        Specimen {
            name: "Missing, on its way"
            Picture { width: 120; height: 160; radius: Theme.mediumRadius; source: "file:///missing.png" }
            Picture { width: 120; height: 160; radius: Theme.mediumRadius }
        }
        Specimen {
            name: "Avatar"
            Avatar { size: 40; source: section.samplePicture }
            Avatar { size: 40 }
        }
    }

    GallerySection {
        title: "Videos, documents, web pages"

        Specimen {
            name: "PlayerView"
            PlayerView {
                width: 360
                height: 240
                radius: Theme.mediumRadius
                isPlaying: false
                allowsPictureInPicturePlayback: true
                videoURL: section.sampleVideo
            }
        }
        Specimen {
            name: "LoopPlayerView"
            LoopPlayerView { width: 180; height: 240; urls: [section.sampleVideo] }
        }
        Specimen {
            name: "PdfView"
            Rectangle {
                width: 360
                height: 240
                color: Theme.backgroundOff
                PdfView { anchors { fill: parent; margins: 12 } url: Qt.resolvedUrl("gallery/document.pdf") }
            }
        }
        Specimen {
            name: "Two pages side by side"
            Rectangle {
                width: 480
                height: 240
                color: Theme.backgroundOff
                PdfView {
                    anchors { fill: parent; margins: 12 }
                    url: Qt.resolvedUrl("gallery/document.pdf")
                    columns: 2
                }
            }
        }
        Specimen {
            name: "WebView"
            Button { visible: !page.active; text: "Open a web page"; onClicked: page.active = true }
            Lazy {
                id: page
                active: false
                visible: active
                width: 480
                height: 240

                WebView {
                    anchors.fill: parent
                    url: "data:text/html,<title>A page</title><h1>A page</h1>"
                    onClosed: page.active = false
                }
            }
        }
    }
}

import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

ColumnLayout {
    id: section

    readonly property url samplePicture: Qt.resolvedUrl("gallery/landscape.jpg")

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
}

import QtQuick
import Tindrel.Services
import Tindrel.Ui

// The studio's video pages, which have no more than a name.
Label {
    readonly property string title: text
    readonly property var names: ({
        "video/photoLibrary": qsTr("Photo Library"),
        "video/files": qsTr("Files"),
        "video/fractal": qsTr("Fractal"),
        "video/latentTraverse": qsTr("Latent Traverse"),
        "video/publish": qsTr("Publish")
    })

    text: names[Presenter.studio.page] ?? ""
    horizontalAlignment: Text.AlignHCenter
}

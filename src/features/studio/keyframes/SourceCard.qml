import QtQuick
import Tindrel.Services
import Tindrel.Studio
import Tindrel.Ui

// The picture that a simple video begins with, or the way to one.
FilmTile {
    id: card

    readonly property bool hasSource: Conditioning.hasControlImage || Conditioning.hasStartingImage

    active: true
    Accessible.name: hasSource ? qsTr("Source of the video") : qsTr("Image Required")
    onClicked: hasSource ? Prompts.selectFirst() : Router.open("generate/image")

    ImageView {
        anchors.fill: parent
        image: Conditioning.hasControlImage ? DiffusionEngine.controlImage : DiffusionEngine.startImage
        crop: true
    }
    Column {
        anchors.centerIn: parent
        visible: !card.hasSource
        width: parent.width - 2 * Theme.padding
        spacing: Theme.spacing

        Symbol {
            anchors.horizontalCenter: parent.horizontalCenter
            name: "chevron.left"
            color: Qt.alpha(Theme.primary, 0.76)
        }
        Label {
            width: parent.width
            text: qsTr("Image Required")
            type: Type.Title3
            weight: Font.Light
            horizontalAlignment: Text.AlignHCenter
        }
        Label {
            visible: card.width > 200
            width: parent.width
            text: qsTr("Select an Image and Press 'Create Video'")
            weight: Font.Light
            color: Theme.secondary
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
        }
    }
}

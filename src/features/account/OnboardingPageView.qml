import QtQuick
import Tindrel.Account
import Tindrel.Ui

// One page of an introduction: a picture or a video that fades into its own blur, a text, and the way to the next page.
Item {
    id: view

    readonly property var page: Onboarding.page
    readonly property bool isVideo: String(page.videoURL) !== ""

    Item {
        anchors.fill: parent
        layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software
        layer.effect: VariableBlur { radius: 42; offset: 0.24; interpolation: 0.18 }

        Picture {
            anchors.fill: parent
            visible: !view.isVideo && String(source) !== ""
            source: view.page.image
            hasGround: false
        }
        PlayerView {
            anchors.fill: parent
            visible: view.isVideo
            videoURL: view.page.videoURL
            isMuted: true
            showsPlaybackControls: false
            videoGravity: Image.PreserveAspectCrop
        }
    }
    Column {
        anchors.centerIn: parent
        width: Math.min(Math.max(headline.implicitWidth, body.implicitWidth), parent.width - 2 * Theme.padding)
        spacing: Theme.spacing

        Label {
            id: headline

            width: parent.width
            visible: text !== ""
            text: view.page.headline
            type: Type.Title
            design: view.page.fontDesign
            weight: Font.Light
            wrapMode: Text.Wrap
        }
        Label {
            id: body

            width: parent.width
            visible: text !== ""
            text: view.page.body
            weight: Font.Light
            wrapMode: Text.Wrap
        }
    }
    Button {
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; margins: Theme.padding }
        look: Button.Prominent
        padding: Theme.padding
        symbol: "chevron.right"
        Accessible.name: qsTr("Next")
        onClicked: Onboarding.openNext()
    }
}

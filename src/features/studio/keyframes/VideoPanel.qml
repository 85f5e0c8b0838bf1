import QtQuick
import Tindrel.Services
import Tindrel.Studio
import Tindrel.Ui

// What the next video is made from, and the one that was rendered last.
Column {
    id: panel

    readonly property bool hasRender: String(DiffusionEngine.currentRenderURL) !== ""

    topPadding: Theme.padding
    bottomPadding: Theme.padding
    spacing: Theme.padding

    Item {
        anchors.horizontalCenter: parent.horizontalCenter
        visible: panel.hasRender
        width: DiffusionEngine.imageSize.width * 0.82
        height: DiffusionEngine.imageSize.height * 0.82

        PlayerView {
            anchors.fill: parent
            videoURL: DiffusionEngine.currentRenderURL
            isMuted: true
            showsPlaybackControls: false
            radius: Theme.mediumRadius
        }
        Button {
            anchors { left: parent.left; top: parent.top; margins: 15 }
            look: Button.Icon
            symbol: "arrow.up.left.and.arrow.down.right"
            Accessible.name: qsTr("Show the video over the whole window")
            onClicked: Presenter.showVideo(DiffusionEngine.currentRenderURL)
        }
    }
    KeyframeStrip {
        visible: PromptPanel.isAdvancedVideoRoute
        width: panel.width
        tileSize: panel.hasRender ? 168 : 368
        showsTexts: !panel.hasRender
    }
    SourceCard {
        anchors.horizontalCenter: parent.horizontalCenter
        visible: !PromptPanel.isAdvancedVideoRoute
        width: panel.hasRender ? 168 : 368
        height: width
    }
    Divider {
        anchors.horizontalCenter: parent.horizontalCenter
        width: panel.width - 2 * Theme.padding
    }
}

import QtQuick
import Tindrel.Services
import Tindrel.Studio
import Tindrel.Ui

// What the next video is made from, and the one that was rendered last.
Column {
    id: panel

    property real room: 600 // the height in which it is seen at once
    property bool hasMoreBelow: false
    readonly property bool hasRender: String(DiffusionEngine.currentRenderURL) !== ""
    readonly property real tileSize: hasRender ? 168 : Math.max(120, Math.min(368, room - 100))
    readonly property var imageSize: DiffusionEngine.imageSize
    readonly property real renderScale: Math.min(0.82, Math.max(168, room - 2 * Theme.padding) / imageSize.height)

    topPadding: Theme.padding
    bottomPadding: Theme.padding
    spacing: Theme.padding

    Item {
        anchors.horizontalCenter: parent.horizontalCenter
        visible: panel.hasRender
        width: panel.imageSize.width * panel.renderScale
        height: panel.imageSize.height * panel.renderScale

        PlayerView {
            anchors.fill: parent
            videoURL: DiffusionEngine.currentRenderURL
            isMuted: true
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
        tileSize: panel.tileSize
        showsTexts: !panel.hasRender
    }
    SourceCard {
        anchors.horizontalCenter: parent.horizontalCenter
        visible: !PromptPanel.isAdvancedVideoRoute
        width: panel.tileSize
        height: width
    }
    Divider {
        visible: panel.hasMoreBelow
        anchors.horizontalCenter: parent.horizontalCenter
        width: panel.width - 2 * Theme.padding
    }
}

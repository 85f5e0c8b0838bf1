import QtQuick
import Tindrel.Services
import Tindrel.Studio
import Tindrel.Ui

// Starts the runs that the page is for. Each has a key.
Column {
    id: group

    readonly property bool busy: DiffusionEngine.busy
    readonly property bool pictures: !PromptPanel.isVideoRoute
    readonly property bool keyframes: PromptPanel.isAdvancedVideoRoute && Prompts.activeIndex >= 0

    spacing: 4

    PanelButton {
        anchors.horizontalCenter: parent.horizontalCenter
        visible: group.pictures
        enabled: !group.busy || DiffusionEngine.autopilot
        text: qsTr("Autopilot")
        symbol: "arrow.triangle.2.circlepath"
        color: DiffusionEngine.autopilot ? Theme.accent : Qt.alpha(Theme.primary, 0.76)
        note: DiffusionEngine.autopilot ? "[ENGAGED]" : ""
        onClicked: PromptPanel.toggleAutopilot()
    }
    PanelButton {
        anchors.horizontalCenter: parent.horizontalCenter
        visible: group.pictures || group.keyframes
        enabled: !group.busy
        text: qsTr("Redraw")
        symbol: "arrow.clockwise"
        help: qsTr("Once more with the same seed (Ctrl+Shift+Return)")
        onClicked: group.pictures ? PromptPanel.redraw() : PromptPanel.redrawActivePrompt.trigger()
    }
    PanelButton {
        anchors.horizontalCenter: parent.horizontalCenter
        visible: PromptPanel.isAdvancedVideoRoute
        enabled: group.keyframes && !group.busy
        busy: PromptPanel.previewActivePrompt.running
        look: Button.Regular
        color: Theme.accent
        fill: Theme.backgroundOn
        text: qsTr("Preview")
        symbol: "circle"
        onClicked: PromptPanel.previewActivePrompt.trigger()
    }
    PanelButton {
        anchors.horizontalCenter: parent.horizontalCenter
        visible: group.pictures
        busy: group.busy
        look: Button.Prominent
        color: Theme.accent
        horizontalPadding: 12
        text: qsTr("Generate")
        symbol: "arrow.right"
        help: qsTr("A new picture, with a new seed (Ctrl+Return)")
        onClicked: PromptPanel.startGeneration()
    }
    PanelButton {
        anchors.horizontalCenter: parent.horizontalCenter
        visible: !group.pictures
        busy: group.busy
        look: Button.Prominent
        color: Theme.accent
        horizontalPadding: 18
        text: qsTr("Render")
        symbol: "circles"
        help: qsTr("Make the video (Shift+Return)")
        onClicked: PromptPanel.confirmRender()
    }
    PanelKeys {
        active: group.enabled
    }
}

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

        Shortcut {
            sequences: ["Ctrl+Alt+Return", "Ctrl+Alt+Enter"]
            enabled: group.pictures && !Presenter.covered
            onActivated: PromptPanel.toggleAutopilot()
        }
    }
    PanelButton {
        anchors.horizontalCenter: parent.horizontalCenter
        visible: group.pictures || group.keyframes
        enabled: !group.busy
        text: qsTr("Redraw")
        symbol: "arrow.clockwise"
        onClicked: group.pictures ? PromptPanel.redraw() : PromptPanel.redrawActivePrompt.trigger()

        Shortcut {
            sequences: ["Ctrl+Shift+Return", "Ctrl+Shift+Enter"]
            enabled: (group.pictures || group.keyframes) && !group.busy && !Presenter.covered
            onActivated: group.pictures ? PromptPanel.redraw() : PromptPanel.redrawActivePrompt.trigger()
        }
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
        onClicked: PromptPanel.startGeneration()

        HelpTag {
            text: qsTr("Ctrl+Return")
        }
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
        onClicked: PromptPanel.confirmRender()

        HelpTag {
            text: qsTr("Shift+Return")
        }
        Shortcut {
            sequences: ["Shift+Return", "Shift+Enter"]
            enabled: !group.pictures && !group.busy && !Presenter.covered
            onActivated: PromptPanel.confirmRender()
        }
    }
    Shortcut {
        sequences: ["Ctrl+Return", "Ctrl+Enter"]
        enabled: (group.pictures || group.keyframes) && !group.busy && !Presenter.covered
        onActivated: group.pictures ? PromptPanel.startGeneration() : PromptPanel.previewActivePrompt.trigger()
    }
}

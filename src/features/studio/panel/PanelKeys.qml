import QtQuick
import Tindrel.Services
import Tindrel.Studio

// The keys of the prompt panel. An open popover keeps all keys from what lies beneath it, so each of the panel's has
// these, too.
Item {
    id: keys

    property bool active: true

    readonly property bool pictures: !PromptPanel.isVideoRoute
    readonly property bool keyframes: PromptPanel.isAdvancedVideoRoute && Prompts.activeIndex >= 0
    readonly property bool ready: active && !DiffusionEngine.busy

    Shortcut {
        sequences: ["Ctrl+Return", "Ctrl+Enter"]
        enabled: keys.ready && (keys.pictures || keys.keyframes)
        onActivated: keys.pictures ? PromptPanel.startGeneration() : PromptPanel.previewActivePrompt.trigger()
    }
    Shortcut {
        sequences: ["Ctrl+Shift+Return", "Ctrl+Shift+Enter"]
        enabled: keys.ready && (keys.pictures || keys.keyframes)
        onActivated: keys.pictures ? PromptPanel.redraw() : PromptPanel.redrawActivePrompt.trigger()
    }
    Shortcut {
        sequences: ["Ctrl+Alt+Return", "Ctrl+Alt+Enter"]
        enabled: keys.active && keys.pictures && (keys.ready || DiffusionEngine.autopilot)
        onActivated: PromptPanel.toggleAutopilot()
    }
    Shortcut {
        sequences: ["Shift+Return", "Shift+Enter"]
        enabled: keys.ready && !keys.pictures
        onActivated: PromptPanel.confirmRender()
    }
}

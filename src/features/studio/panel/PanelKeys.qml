import QtQuick
import Tindrel.Services
import Tindrel.Studio

// The keys of the prompt panel.
Item {
    id: keys

    property bool active: true

    readonly property bool pictures: !PromptPanel.isVideoRoute
    readonly property bool keyframes: PromptPanel.isAdvancedVideoRoute && Prompts.activeIndex >= 0
    readonly property bool idle: !DiffusionEngine.busy

    // They are the panel's also while nothing can start: the prompt would take them for new lines.
    Shortcut {
        sequences: ["Ctrl+Return", "Ctrl+Enter"]
        enabled: keys.active
        onActivated: {
            if (keys.idle && keys.pictures)
                PromptPanel.startGeneration();
            else if (keys.idle && keys.keyframes)
                PromptPanel.previewActivePrompt.trigger();
        }
    }
    Shortcut {
        sequences: ["Ctrl+Shift+Return", "Ctrl+Shift+Enter"]
        enabled: keys.active
        onActivated: {
            if (keys.idle && keys.pictures)
                PromptPanel.redraw();
            else if (keys.idle && keys.keyframes)
                PromptPanel.redrawActivePrompt.trigger();
        }
    }
    Shortcut {
        sequences: ["Ctrl+Alt+Return", "Ctrl+Alt+Enter"]
        enabled: keys.active
        onActivated: if (keys.pictures && (keys.idle || DiffusionEngine.autopilot)) PromptPanel.toggleAutopilot()
    }
    Shortcut {
        sequences: ["Shift+Return", "Shift+Enter"]
        enabled: keys.active && !keys.pictures
        onActivated: if (keys.idle) PromptPanel.confirmRender()
    }
}

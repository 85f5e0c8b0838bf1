import QtQuick
import Tindrel.Services

// An open popover keeps all keys from what lies beneath it, so each of the panel's has the panel's own, and the one
// that opens the command palette.
PanelKeys {
    id: keys

    Shortcut {
        sequence: "Ctrl+K"
        enabled: keys.active
        onActivated: Presenter.paletteOpen = true
    }
}

import QtQuick
import Tindrel.Ui

// Asks where pictures and videos come from: MediaSelectionMenu { text: "Add"; onSelected: type => … }
Button {
    id: menu

    enum CompletionType { Files }

    signal selected(int type)

    look: Button.Lowkey
    color: Theme.primary
    symbol: "photo.on.rectangle.angled"
    onClicked: selected(MediaSelectionMenu.Files) // the one source of this machine
}

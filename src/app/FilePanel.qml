import QtCore
import QtQuick
import QtQuick.Dialogs
import QtQuick.Templates as T
import Tindrel.Services

// The system's panel for files and folders, for whoever asks the presenter for one.
Item {
    id: panels

    // Qt's own panel shows another folder's files in place of one that isn't there.
    readonly property url pictures: {
        const folder = StandardPaths.locate(StandardPaths.PicturesLocation, "", StandardPaths.LocateDirectory);
        return String(folder) !== "" ? folder : StandardPaths.writableLocation(StandardPaths.HomeLocation);
    }
    readonly property Item popups: T.Overlay.overlay
    property bool isDesktops: false // which asks itself before a file is replaced; Qt's own panel is a popup, and doesn't

    function part(item: Item, belongs: var): Item {
        if (belongs(item))
            return item;
        for (let i = 0; i < item.children.length; ++i) {
            const found = part(item.children[i], belongs);
            if (found)
                return found;
        }
        return null;
    }

    // Qt's own panel gives the keys to its list of files, and its name field does nothing on Return.
    property T.TextField nameField: null
    function typeName(): void {
        nameField = part(popups, item => item.objectName === "fileNameTextField") as T.TextField;
        nameField.forceActiveFocus();
        nameField.select(0, nameField.text.lastIndexOf("."));
    }
    Connections {
        target: panels.nameField

        function onAccepted() {
            const save = panels.part(panels.popups, item => item instanceof T.Button && item.text === files.acceptLabel);
            (save as T.Button).clicked();
        }
    }

    FileDialog {
        id: files

        currentFolder: panels.pictures
        onAccepted: Presenter.answerFileRequest(selectedFiles, panels.isDesktops)
        onRejected: Presenter.answerFileRequest([])
    }
    FolderDialog {
        id: folders

        currentFolder: panels.pictures
        onAccepted: Presenter.answerFileRequest([selectedFolder])
        onRejected: Presenter.answerFileRequest([])
    }
    Connections {
        target: Presenter

        function onFileRequested(request) {
            const panel = request.folder ? folders : files;
            panel.title = request.title;
            if (!request.folder) {
                files.nameFilters = request.nameFilters;
                files.acceptLabel = request.newName === "" ? qsTr("Select File") : qsTr("Save");
                files.fileMode = request.newName === "" ? FileDialog.OpenFile : FileDialog.SaveFile;
                files.selectedFile = request.newName === "" ? "" : files.currentFolder + "/" + request.newName;
            }
            const popupsBefore = panels.popups.children.length;
            panel.open();
            panels.isDesktops = panels.popups.children.length === popupsBefore;
            if (!panels.isDesktops && request.newName !== "")
                panels.typeName();
            else if (!panels.isDesktops) // or the keys would go on acting on the page
                panels.popups.children[panels.popups.children.length - 1].forceActiveFocus();
        }
    }
}

import QtCore
import QtQuick
import QtQuick.Dialogs
import Tindrel.Services

// The system's panel for files and folders, for whoever asks the presenter for one.
Item {
    id: panels

    readonly property url pictures: StandardPaths.writableLocation(StandardPaths.PicturesLocation)

    FileDialog {
        id: files

        currentFolder: panels.pictures
        onAccepted: Presenter.answerFileRequest(selectedFiles)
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
                files.acceptLabel = request.newName === "" ? qsTr("Select File") : "";
                files.fileMode = request.newName === "" ? FileDialog.OpenFile : FileDialog.SaveFile;
                files.selectedFile = request.newName === "" ? "" : files.currentFolder + "/" + request.newName;
            }
            panel.open();
        }
    }
}

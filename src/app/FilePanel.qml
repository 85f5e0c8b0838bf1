pragma ComponentBehavior: Bound
import QtCore
import QtQuick
import QtQuick.Dialogs
import QtQuick.Templates as T
import Tindrel.Services

// The system's panel for files and folders, for whoever asks the presenter for one. Each request gets a panel of its
// own: a desktop's keeps the mode, name and filter with which it was first opened.
Item {
    id: panels

    // Qt's own panel shows another folder's files in place of one that isn't there.
    readonly property url pictures: {
        const folder = StandardPaths.locate(StandardPaths.PicturesLocation, "", StandardPaths.LocateDirectory);
        return String(folder) !== "" ? folder : StandardPaths.writableLocation(StandardPaths.HomeLocation);
    }
    property url folder: pictures // the one that was chosen from last
    property QtObject panel: null // the one that is open

    readonly property Item popups: T.Overlay.overlay
    property bool isDesktops: true // which asks itself before a file is replaced; Qt's own panel is a popup, and doesn't
    readonly property bool coversWindow: panel !== null && !isDesktops

    function open(request: var): void {
        const options = { title: request.title, currentFolder: folder };
        if (request.nameFilters.length > 0)
            options.nameFilters = request.nameFilters.map(inAnyCase);
        if (request.newName !== "") {
            options.fileMode = FileDialog.SaveFile;
            options.selectedFile = folder + "/" + encodeURIComponent(request.newName);
        }
        isDesktops = true;
        nameField = null;
        panel = (request.folder ? folderPanel : filePanel).createObject(panels, options);
        const popupsBefore = popups.children.length;
        panel.open();
        isDesktops = popups.children.length === popupsBefore;
        if (!isDesktops)
            prepareOwn(request);
    }
    // A name belongs into the open folder, a whole path stands for itself, and without a name there is no file.
    function typedFile(openFolder: url): var {
        const steps = typedName.split("/").map(encodeURIComponent);
        if (steps[steps.length - 1] === "")
            return [];
        if (steps[0] === "")
            steps[0] = "file://";
        else if (steps[0] === "~" && steps.length > 1)
            steps[0] = StandardPaths.writableLocation(StandardPaths.HomeLocation);
        else
            steps.unshift(openFolder);
        return [steps.join("/")];
    }
    function answer(answering: QtObject, files: var): void {
        if (answering === panel) { // and not one that another has replaced
            panel = null;
            Presenter.answerFileRequest(files, isDesktops);
        }
        answering.destroy(1000); // it is still at work
    }

    // Desktops compare names letter by letter.
    function inAnyCase(filter: string): string {
        return filter.replace(/\.\w+/g, ending => ending.replace(/[a-z]/g, letter => `[${letter}${letter.toUpperCase()}]`));
    }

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

    // Qt's own panel leaves the keys to the page, highlights a file that isn't selected, and its name field does nothing
    // on Return. Qt 6.8 leaves out a proposed name, too.
    property T.TextField nameField: null
    property string typedName // the latest: a file that is selected afterwards changes only what the field shows
    function shownName(): string {
        return nameField.text.replace(/[\r\n]+/g, " ").trim(); // a pasted line brings its break along
    }
    function prepareOwn(request: var): void {
        const files = part(popups, item => item.objectName === "fileDialogListView") as ListView;
        if (files)
            files.currentIndex = -1;
        if (request.nameFilters.length > 0)
            (part(popups, item => item instanceof T.ComboBox) as T.ComboBox).model = request.nameFilters;
        if (request.newName === "") {
            popups.children[popups.children.length - 1].forceActiveFocus();
            return;
        }
        nameField = part(popups, item => item.objectName === "fileNameTextField") as T.TextField;
        nameField.text = request.newName;
        typedName = shownName();
        nameField.forceActiveFocus();
        nameField.select(0, nameField.text.lastIndexOf("."));
    }
    Connections {
        target: panels.nameField

        function onTextEdited() {
            panels.typedName = panels.shownName();
        }
        function onAccepted() {
            const save = panels.part(panels.popups, item => item instanceof T.Button && item.text === panels.panel.acceptLabel);
            (save as T.Button).clicked();
        }
    }

    Component {
        id: filePanel

        FileDialog {
            acceptLabel: fileMode === FileDialog.SaveFile ? qsTr("Save") : qsTr("Select File")
            onAccepted: {
                // Qt's own panel cuts a typed name where an address would end, or adds a whole path to the folder.
                const isTyped = panels.nameField !== null && panels.shownName() === panels.typedName;
                panels.folder = isTyped ? currentFolder : String(selectedFile).replace(/\/[^/]*$/, "");
                panels.answer(this, isTyped ? panels.typedFile(currentFolder) : selectedFiles);
            }
            onRejected: panels.answer(this, [])
        }
    }
    Component {
        id: folderPanel

        FolderDialog {
            onAccepted: panels.answer(this, [selectedFolder])
            onRejected: panels.answer(this, [])
        }
    }
    Connections {
        target: Presenter

        function onFileRequested(request) {
            panels.open(request);
        }
    }
}

// qmllint skip
import QtQuick
import QtQuick.Controls
import QtQuick.Pdf
import Tindrel.Ui

// The pages of a document file. Loaded by `PdfView`.
ListView {
    id: pages

    property alias source: opened.source
    property bool continuous: true
    property int columns: 1 // pages side by side
    readonly property string error: opened.status === PdfDocument.Error ? opened.error : ""
    property PdfSelection selection: null // the latest, which is the only one
    readonly property string selectedText: selection?.text ?? ""

    signal linkActivated(url address)

    function follow(address: url, number: int) {
        if (number < 0)
            linkActivated(address);
        else
            positionViewAtIndex(Math.floor(number / columns), ListView.Beginning);
    }
    function select(chosen: PdfSelection) {
        if (selection && selection !== chosen)
            selection.clear();
        selection = chosen;
        selection.forceActiveFocus(); // for the keys that copy
    }

    model: opened.status === PdfDocument.Ready ? Math.ceil(opened.pageCount / columns) : 0
    cacheBuffer: 320 // as Qt has it: a page that goes while it is being read may end the process
    spacing: Theme.spacing
    clip: true
    snapMode: continuous ? ListView.NoSnap : ListView.SnapOneItem
    ScrollBar.vertical: ScrollBar {}

    PdfDocument { id: opened }

    delegate: Item {
        id: row

        required property int index
        readonly property int first: index * pages.columns
        readonly property real sheetWidth: (width - (pages.columns - 1) * pages.spacing) / pages.columns
        readonly property size points: opened.pagePointSize(first)

        width: pages.width
        height: pages.continuous ? sheetWidth * points.height / points.width : pages.height

        Row {
            anchors.verticalCenter: parent.verticalCenter
            x: pages.continuous ? 0 : (row.width - width) / 2
            spacing: pages.spacing

            Repeater {
                model: Math.min(pages.columns, opened.pageCount - row.first)

                PdfSheet {
                    required property int index

                    document: opened
                    number: row.first + index
                    width: Math.min(row.sheetWidth, row.height * points.width / points.height)
                    height: width * points.height / points.width
                    onLinkActivated: (address, number) => pages.follow(address, number)
                    onSelecting: pages.select(selection)
                }
            }
        }
    }
}

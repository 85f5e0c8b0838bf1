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
    readonly property string error: opened.status === PdfDocument.Error ? opened.error : ""

    model: opened.pageCount
    spacing: Theme.spacing
    clip: true
    snapMode: continuous ? ListView.NoSnap : ListView.SnapOneItem
    ScrollBar.vertical: ScrollBar {}

    PdfDocument { id: opened }

    delegate: Item {
        id: page

        required property int index
        readonly property size points: opened.pagePointSize(index)

        width: pages.width
        height: pages.continuous ? width * points.height / points.width : pages.height

        Rectangle {
            anchors.fill: image
            color: "white" // the paper, also in the dark
        }
        PdfPageImage {
            id: image
            anchors.centerIn: parent
            width: Math.min(page.width, page.height * page.points.width / page.points.height)
            height: width * page.points.height / page.points.width
            document: opened
            currentFrame: page.index
            sourceSize.width: width * Screen.devicePixelRatio
            asynchronous: true
        }
    }
}

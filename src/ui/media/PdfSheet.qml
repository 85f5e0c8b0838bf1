// qmllint skip
import QtQuick
import QtQuick.Pdf
import QtQuick.Shapes
import Tindrel.Ui

// One page of a document, whose text can be selected and whose links can be followed.
Rectangle {
    id: sheet

    required property PdfDocument document
    required property int number
    readonly property size points: document.pagePointSize(number)
    readonly property real pixels: width / points.width // that a point takes
    property alias selection: selection

    signal linkActivated(url address, int number) // on the web, or else a page of this document
    signal selecting

    color: "white" // the paper, also in the dark

    PdfPageImage {
        anchors.fill: parent
        document: sheet.document
        currentFrame: sheet.number
        sourceSize.width: width * Screen.devicePixelRatio
        asynchronous: true
    }

    Shape {
        ShapePath {
            scale: Qt.size(sheet.pixels, sheet.pixels)
            strokeWidth: -1
            fillColor: Qt.alpha(Theme.accent, 0.34)
            PathMultiline { paths: selection.geometry }
        }
    }
    PdfSelection {
        id: selection

        // Beside the text it stays as it was.
        function extend(place: point) {
            const last = Qt.point(to.x, to.y);
            to = place;
            if (text === "")
                to = last;
        }

        anchors.fill: parent
        document: sheet.document
        page: sheet.number
        renderScale: Math.max(0.01, sheet.pixels)
    }
    DragHandler {
        id: drag
        target: null
        acceptedDevices: PointerDevice.Mouse | PointerDevice.Stylus // fingers scroll
        cursorShape: Qt.IBeamCursor
        onActiveChanged: {
            if (!active)
                return;
            selection.from = centroid.pressPosition;
            selection.to = centroid.pressPosition;
            sheet.selecting();
        }
        onCentroidChanged: if (active) selection.extend(centroid.position)
    }
    TapHandler {
        acceptedDevices: drag.acceptedDevices
        onTapped: selection.clear()
    }
    HoverHandler { cursorShape: Qt.IBeamCursor }

    Repeater {
        model: PdfLinkModel {
            document: sheet.document
            page: sheet.number
        }
        delegate: Item {
            id: link

            required property rect rectangle
            required property url url
            required property int page

            x: rectangle.x * sheet.pixels
            y: rectangle.y * sheet.pixels
            width: rectangle.width * sheet.pixels
            height: rectangle.height * sheet.pixels
            Accessible.role: Accessible.Link
            Accessible.name: page < 0 ? url : qsTr("Page %1").arg(page + 1)

            HoverHandler { cursorShape: Qt.PointingHandCursor }
            TapHandler { onTapped: sheet.linkActivated(link.url, link.page) }
        }
    }
}

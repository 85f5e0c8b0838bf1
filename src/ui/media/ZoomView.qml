import QtQuick
import Tindrel.Ui

// A picture that fits its place. The wheel, two fingers, + and − enlarge it to its own pixels and beyond, dragging moves
// it, and 0 or a double click makes it fit again.
Flickable {
    id: view

    property alias image: picture.image // a QImage
    property real zoom: 1 // for the size that fits

    readonly property real fitting: Math.min(width / Math.max(1, picture.implicitWidth),
                                             height / Math.max(1, picture.implicitHeight))
    readonly property real largest: Math.max(4, 4 / fitting) // four screen pixels for each of its own

    // What lies under `place`, a point of the view, stays there.
    function enlarge(factor: real, place: point): void {
        const x = (contentX + place.x - picture.x) / picture.width;
        const y = (contentY + place.y - picture.y) / picture.height;
        zoom = Math.max(1, Math.min(zoom * factor, largest));
        contentX = Math.max(0, Math.min(picture.x + x * picture.width - place.x, contentWidth - width));
        contentY = Math.max(0, Math.min(picture.y + y * picture.height - place.y, contentHeight - height));
    }

    contentWidth: Math.max(width, picture.width)
    contentHeight: Math.max(height, picture.height)
    boundsBehavior: Flickable.StopAtBounds
    clip: true
    focus: true
    activeFocusOnTab: true
    Accessible.role: Accessible.Graphic
    Accessible.name: qsTr("Picture")
    onImageChanged: zoom = 1
    Keys.onPressed: event => {
        const factors = { [Qt.Key_Plus]: 1.25, [Qt.Key_Equal]: 1.25, [Qt.Key_Minus]: 0.8, [Qt.Key_0]: 0 };
        const factor = factors[event.key];
        event.accepted = factor !== undefined;
        if (event.accepted)
            enlarge(factor, Qt.point(width / 2, height / 2));
    }

    Item {
        width: view.contentWidth
        height: view.contentHeight

        ImageView {
            id: picture

            anchors.centerIn: parent
            width: implicitWidth * view.fitting * view.zoom
            height: implicitHeight * view.fitting * view.zoom
        }
        WheelHandler {
            acceptedDevices: PointerDevice.Mouse | PointerDevice.TouchPad
            onWheel: event => view.enlarge(Math.pow(1.2, event.angleDelta.y / 120),
                                           Qt.point(event.x - view.contentX, event.y - view.contentY))
        }
        PinchHandler {
            property real reached: 1

            target: null
            onActiveChanged: reached = 1
            onScaleChanged: {
                if (!active)
                    return;
                const place = centroid.position;
                view.enlarge(activeScale / reached, Qt.point(place.x - view.contentX, place.y - view.contentY));
                reached = activeScale;
            }
        }
        TapHandler {
            onDoubleTapped: view.enlarge(view.zoom > 1 ? 0 : 1 / view.fitting, Qt.point(point.position.x - view.contentX,
                                                                                      point.position.y - view.contentY))
        }
    }
}

pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Map
import Tindrel.Ui

// A satellite map with the places in view. It moves by dragging, wheel, pinch and keys.
FocusScope {
    id: view

    property MapMarker selected: null // says its name

    focus: true
    Keys.forwardTo: [map] // also while a marker has the focus

    TileMap {
        id: map

        anchors.fill: parent
        tiles: MapTiles
        focus: true
        Accessible.role: Accessible.Graphic
        Accessible.name: qsTr("Map")

        // A finer view around a point, or a coarser one.
        function zoomBy(levels: real, point: point) {
            anchor = point;
            approach.to = (approach.running ? approach.to : zoom) + levels;
            approach.restart();
        }
        NumberMotion {
            id: approach
            target: map
            property: "zoom"
            curve: Motion.smooth
        }

        Keys.onPressed: event => {
            const step = 120;
            const middle = Qt.point(width / 2, height / 2);
            event.accepted = true;
            switch (event.key) {
            case Qt.Key_Left: return panBy(step, 0);
            case Qt.Key_Right: return panBy(-step, 0);
            case Qt.Key_Up: return panBy(0, step);
            case Qt.Key_Down: return panBy(0, -step);
            case Qt.Key_Plus:
            case Qt.Key_Equal: return zoomBy(1, middle);
            case Qt.Key_Minus: return zoomBy(-1, middle);
            }
            event.accepted = false;
        }

        DragHandler {
            property vector2d before

            target: null
            onActiveChanged: {
                approach.stop();
                before = Qt.vector2d(0, 0);
            }
            onTranslationChanged: {
                map.panBy(activeTranslation.x - before.x, activeTranslation.y - before.y);
                before = activeTranslation;
            }
        }
        PinchHandler {
            property point before
            property real firstZoom

            target: null
            onActiveChanged: {
                approach.stop();
                before = centroid.position;
                firstZoom = map.zoom;
            }
            onUpdated: {
                map.panBy(centroid.position.x - before.x, centroid.position.y - before.y);
                before = centroid.position;
                map.anchor = before;
                map.zoom = firstZoom + Math.log2(activeScale);
            }
        }
        WheelHandler {
            acceptedDevices: PointerDevice.Mouse | PointerDevice.TouchPad
            onWheel: wheel => map.zoomBy(wheel.angleDelta.y / 240, Qt.point(wheel.x, wheel.y))
        }
        TapHandler {
            onTapped: at => {
                const marker = markers.childAt(at.position.x, at.position.y) as MapMarker;
                view.selected = marker === view.selected ? null : marker;
                map.forceActiveFocus();
            }
            onDoubleTapped: at => map.zoomBy(1, at.position)
        }
    }

    MapCoordinator {
        id: coordinator
        map: map
    }
    Connections {
        target: coordinator.loading
        function onChanged() {
            if (coordinator.loading.active)
                MapTiles.retry();
        }
    }

    Item {
        id: markers
        anchors.fill: parent

        Repeater {
            model: coordinator.markers

            MapMarker {
                id: marker

                required property real worldX
                required property real worldY
                readonly property real fromCenter: worldX - map.centerX

                x: Math.round((map.width - width) / 2 + (fromCenter - Math.round(fromCenter)) * map.worldSize)
                y: Math.round(map.height / 2 - height + (worldY - map.centerY) * map.worldSize)
                selected: view.selected === marker
            }
        }
    }

    LoadedView { // only its message: the map shows what it has
        anchors { fill: parent; topMargin: PageMargins.top; bottomMargin: PageMargins.bottom }
        loading: coordinator.loading
        failure: loading.error ? qsTr("The places here could not be loaded.") : qsTr("The map could not be loaded.")
        error: loading.error || MapTiles.problem
        onRetried: MapTiles.retry()
        skeleton: Item {}
    }

    Panel { // markers may lie beneath
        anchors { right: parent.right; bottom: parent.bottom; rightMargin: 6; bottomMargin: PageMargins.bottom + 3 }
        visible: attribution.text !== ""
        implicitWidth: attribution.implicitWidth + 12
        implicitHeight: attribution.implicitHeight + 4
        radius: height / 2

        Label {
            id: attribution
            anchors.centerIn: parent
            text: MapTiles.attribution
            type: Type.Caption2
            color: Theme.secondary
        }
    }
}

import QtQuick
import Tindrel.Ui

// A small square that springs open while it is dragged; the fill follows the pointer. It grows from the left
// edge, the right one or the bottom.
Item {
    id: slider

    property real value: 0
    property real from: 0
    property real to: 1
    property int edge: Qt.LeftEdge
    property string symbol
    property color color: Theme.accent
    property color trackColor: Theme.backgroundOff
    property color symbolColor: Theme.accentText
    property size idleSize: Qt.size(40, 40)
    property size activeSize: edge === Qt.BottomEdge ? Qt.size(40, 200) : Qt.size(200, 40)

    signal changed(real value) // at each move, and once more at the end

    readonly property bool sliding: drag.active
    readonly property real share: Math.min(1, Math.max(0, value / to))

    function setFrom(place: point): void {
        const shares = { [Qt.LeftEdge]: place.x / width, [Qt.RightEdge]: 1 - place.x / width };
        const reached = (shares[edge] ?? 1 - place.y / height) * to;
        value = Math.fround(Math.min(to, Math.max(from, reached)));
        changed(value);
    }

    implicitWidth: activeSize.width
    implicitHeight: activeSize.height
    activeFocusOnTab: true
    Accessible.role: Accessible.Slider
    Accessible.name: symbol
    Keys.onPressed: (event) => {
        const up = event.key === Qt.Key_Right || event.key === Qt.Key_Up;
        event.accepted = up || event.key === Qt.Key_Left || event.key === Qt.Key_Down;
        if (event.accepted)
            changed(value = Math.min(to, Math.max(from, value + (up ? 1 : -1) * (to - from) / 100)));
    }

    Rectangle {
        id: track
        anchors.centerIn: parent
        width: slider.sliding ? slider.activeSize.width : slider.idleSize.width
        height: slider.sliding ? slider.activeSize.height : slider.idleSize.height
        radius: 12
        color: slider.trackColor
        border.width: slider.activeFocus ? 2 : 0
        border.color: Theme.accent
        Behavior on width { NumberMotion { curve: Motion.open } }
        Behavior on height { NumberMotion { curve: Motion.open } }

        Item {
            clip: true
            width: slider.edge === Qt.BottomEdge ? track.width : track.width * slider.share
            height: slider.edge === Qt.BottomEdge ? track.height * slider.share : track.height
            x: slider.edge === Qt.RightEdge ? track.width - width : 0
            y: track.height - height

            Rectangle {
                x: -parent.x
                y: -parent.y
                width: track.width
                height: track.height
                radius: track.radius
                color: slider.color
            }
        }
        Symbol { // waits at the edge while the fill moves
            readonly property real gap: (Math.min(track.width, track.height) - height) / 2
            readonly property real middleX: (track.width - width) / 2
            readonly property real middleY: (track.height - height) / 2

            x: !slider.sliding ? middleX : slider.edge === Qt.LeftEdge ? gap
               : slider.edge === Qt.RightEdge ? track.width - width - gap : middleX
            y: slider.sliding && slider.edge === Qt.BottomEdge ? track.height - height - gap : middleY
            name: slider.symbol
            size: 20
            color: slider.symbolColor
        }
    }
    PointHandler {
        id: drag
        onPointChanged: {
            if (active)
                slider.setFrom(point.position);
        }
        onActiveChanged: {
            if (!active)
                slider.changed(slider.value);
        }
    }
}

import QtQuick
import Tindrel.Ui

// A panel that rises from the lower edge of its place and rests in one of three positions. The page behind it can
// lean back meanwhile: scale: sheet.pageScale
Item {
    id: sheet

    enum DisplayType { FullScreen, HalfScreen, None }

    default property alias content: body.data
    property int displayType: BottomSheet.None
    property real maxHeight: height
    property real minHeight: 70
    readonly property real pageScale: displayType === BottomSheet.None ? 1 : 0.9
    readonly property real restingOffset: displayType === BottomSheet.FullScreen ? 0
                                          : displayType === BottomSheet.HalfScreen ? 0.4 * maxHeight
                                          : Math.max(0, maxHeight - minHeight)

    // Where the finger lets go decides, measured from where the panel's top is at its highest.
    function settle(y: real) {
        const place = y - (height - maxHeight);
        displayType = place <= 0.35 * maxHeight ? BottomSheet.FullScreen
                      : place <= 0.85 * maxHeight ? BottomSheet.HalfScreen : BottomSheet.None;
    }

    Panel {
        width: parent.width
        height: sheet.maxHeight
        y: sheet.height - sheet.maxHeight + Math.max(0, sheet.restingOffset + drag.translation)
        radius: 16
        Behavior on y {
            enabled: !drag.active
            NumberMotion { curve: MotionCurve { response: 0.15; damping: 0.85 } }
        }

        DragHandler {
            id: drag
            readonly property real translation: active ? centroid.scenePosition.y - centroid.scenePressPosition.y : 0
            property real place: 0 // within the sheet

            target: null
            xAxis.enabled: false
            dragThreshold: 10
            onCentroidChanged: if (active) place = sheet.mapFromItem(null, centroid.scenePosition).y
            onActiveChanged: if (!active) sheet.settle(place)
        }

        Rectangle {
            id: handle
            anchors.horizontalCenter: parent.horizontalCenter
            y: Theme.padding
            width: 60
            height: 6
            radius: 3
            color: activeFocus ? Theme.accent : Theme.secondary
            activeFocusOnTab: true
            Accessible.role: Accessible.Grip
            Accessible.name: qsTr("Sheet")
            Keys.onUpPressed: sheet.displayType = Math.max(BottomSheet.FullScreen, sheet.displayType - 1)
            Keys.onDownPressed: sheet.displayType = Math.min(BottomSheet.None, sheet.displayType + 1)
        }
        Item {
            id: body
            anchors { fill: parent; topMargin: handle.height + 2 * Theme.padding }
        }
    }
}

import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Sketch
import Tindrel.Ui

// A sketch pad with its tools. `drawn` brings the finished picture; `dismissed` says that an empty one was closed.
// With `renderContinuous` there is no end to it: while `continuous` is on, `drawn` follows every stroke.
ColumnLayout {
    id: view

    property bool renderContinuous: false
    property bool continuous: false

    property real room: Infinity // for tools and pad, one above the other
    readonly property real side: Math.min(width, 460, room - tools.height - spacing)

    signal drawn(picture: var)
    signal dismissed

    spacing: Theme.spacing

    RowLayout {
        id: tools

        Layout.alignment: Qt.AlignHCenter
        Layout.maximumWidth: view.side
        spacing: Theme.spacing

        Button {
            look: Button.Icon
            symbol: canvas.empty ? "xmark" : "trash"
            Accessible.name: canvas.empty ? qsTr("Close") : qsTr("Clear")
            onClicked: canvas.empty ? view.dismissed() : canvas.clear()
        }
        Button {
            look: Button.Icon
            symbol: "arrow.uturn.backward"
            enabled: canvas.canUndo
            Accessible.name: qsTr("Undo")
            onClicked: canvas.undo()
        }
        Slider {
            Layout.fillWidth: true
            from: brush.lowest
            to: brush.highest
            value: brush.value
            focus: true // and not what clears the pad
            Accessible.name: qsTr("Brush size")
            onMoved: brush.value = value
        }
        Button {
            visible: view.renderContinuous
            look: Button.Icon
            symbol: "arrow.triangle.2.circlepath"
            Accessible.name: qsTr("New seed")
            onClicked: DiffusionEngine.randomizeSeed()
        }
        Button {
            visible: view.renderContinuous
            look: Button.Icon
            symbol: view.continuous ? "pause" : "play"
            Accessible.name: view.continuous ? qsTr("Pause") : qsTr("Play")
            onClicked: view.continuous = !view.continuous
        }
        Button {
            visible: !view.renderContinuous
            look: Button.Prominent
            symbol: "checkmark"
            Accessible.name: qsTr("Use drawing")
            onClicked: view.drawn(canvas.picture())
        }
    }

    SketchCanvas {
        id: canvas

        Layout.alignment: Qt.AlignHCenter
        Layout.preferredWidth: view.side
        Layout.preferredHeight: view.side
        inverted: Theme.dark
        user: Session.userId
        onChanged: {
            if (view.continuous)
                view.drawn(canvas.picture());
        }
        Accessible.role: Accessible.Canvas
        Accessible.name: qsTr("Canvas")
        layer.enabled: true
        layer.effect: Rounded { radius: Theme.mediumRadius }

        Rectangle {
            anchors.fill: parent
            radius: Theme.mediumRadius
            color: "transparent"
            border.color: Theme.line
        }
    }

    Shortcut {
        id: undoKey

        sequence: "Ctrl+Z"
        enabled: view.visible && view.enabled
        onActivated: { // held, it takes back strokes only: what was cleared comes back by another press, and stays
            const hadStrokes = !canvas.empty;
            canvas.undo();
            undoKey.autoRepeat = hadStrokes && !canvas.empty;
        }
    }
    StoredValue {
        id: brush

        key: "dream_canvas_brush_size"
    }
}

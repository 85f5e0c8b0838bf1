pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Studio
import Tindrel.Ui

// Tunes the fractal effect, and shows a preview of it on the starting image.
ColumnLayout {
    id: page

    readonly property string title: qsTr("Fractal")
    readonly property var imageSize: DiffusionEngine.imageSize
    readonly property var points: [droste.value?.insetPoint0 ?? [0, 0], droste.value?.insetPoint1 ?? [0, 0]]
    readonly property string obstacle: {
        if (!Conditioning.hasStartingImage)
            return qsTr("The effect needs a starting image: choose one under \"Image\".");
        if (points[0][0] === points[1][0] || points[0][1] === points[1][1])
            return qsTr("The inset points must first enclose a part of the picture.");
        return "";
    }

    spacing: Theme.padding
    Component.onCompleted: DrosteTool.begin()

    StoredValue {
        id: droste
        key: "keyframe_settings"
        field: "droste"
    }

    component Value: ColumnLayout {
        id: row

        property alias field: setting.field
        property string name
        property real from: 0
        property real to: 1
        property real stepSize: 0.01

        spacing: 4
        Layout.fillWidth: true

        RowLayout {
            Label {
                text: row.name
                type: Type.Callout
                color: Theme.secondary
            }
            Label {
                text: Number(setting.value ?? 0).toLocaleString(Qt.locale(), "f", row.stepSize < 1 ? 2 : 0)
                type: Type.Callout
                design: Type.Monospaced
                horizontalAlignment: Text.AlignRight
                Layout.fillWidth: true // its place stays, however long the number grows
            }
        }
        Slider {
            from: row.from
            to: row.to
            stepSize: row.stepSize
            snapMode: Slider.SnapAlways
            value: setting.value ?? 0
            implicitHeight: 12
            Accessible.name: row.name
            Layout.fillWidth: true
            onMoved: setting.value = value
        }
        StoredValue {
            id: setting
            key: "keyframe_settings"
        }
    }

    RowLayout {
        spacing: 2 * Theme.padding

        ImageView { // beside the sliders: it is in sight, whatever is set and pressed
            visible: Conditioning.hasStartingImage
            image: DrosteTool.processedImage
            Layout.preferredWidth: page.width / 2
            Layout.preferredHeight: width
        }
        GridLayout {
            flow: GridLayout.TopToBottom
            rows: Conditioning.hasStartingImage ? 8 : 4
            columnSpacing: 2 * Theme.padding
            rowSpacing: Theme.spacing

            Value {
                name: qsTr("Inset Point 0 X")
                field: "droste.insetPoint0.0"
                to: page.imageSize.width
                stepSize: 64
            }
            Value {
                name: qsTr("Inset Point 0 Y")
                field: "droste.insetPoint0.1"
                to: page.imageSize.height
                stepSize: 64
            }
            Value {
                name: qsTr("Inset Point 1 X")
                field: "droste.insetPoint1.0"
                to: page.imageSize.width
                stepSize: 64
            }
            Value {
                name: qsTr("Inset Point 1 Y")
                field: "droste.insetPoint1.1"
                to: page.imageSize.height
                stepSize: 64
            }
            Value {
                name: qsTr("Strands")
                field: "droste.strands"
                from: 1
                to: 10
                stepSize: 1
            }
            Value {
                name: qsTr("Periodicity")
                field: "droste.periodicity"
                from: 1
                to: 20
                stepSize: 1
            }
            Value {
                name: qsTr("Rotation")
                field: "droste.rotation"
                to: 2 * Math.PI
                stepSize: Math.PI / 16
            }
            Value {
                name: qsTr("Zoom")
                field: "droste.zoom"
            }
        }
    }
    Label { // its place stays, so that no slider moves under the hand
        text: page.obstacle
        Accessible.ignored: text === ""
        type: Type.Callout
        Layout.alignment: Qt.AlignHCenter
    }
    Label {
        text: qsTr("This is a preview: videos are rendered without the effect.")
        type: Type.Caption
        color: Theme.secondary
        Layout.alignment: Qt.AlignHCenter
    }
    Button {
        text: qsTr("Apply Effect")
        enabled: Conditioning.hasStartingImage
        Layout.alignment: Qt.AlignHCenter
        onClicked: DrosteTool.applyEffect()
    }
}

import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Ui

// The place of what is being made, and how far it is.
Item {
    id: place

    readonly property var status: DiffusionEngine.status
    // The last step takes its time too, and then the picture is painted.
    readonly property bool measured: status.state === JobStatus.InProgress && status.fraction < 1

    Shimmer {
        anchors.fill: parent

        Rectangle {
            anchors.fill: parent
            radius: Theme.mediumRadius
            color: Theme.lightGray
        }
    }
    ImageView {
        anchors.fill: parent
        image: DiffusionEngine.currentFrame
        crop: true
        opacity: Fibonacci.opacity(Fibonacci.xLarge)
        layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software
        layer.effect: Rounded { radius: Theme.mediumRadius }
    }
    ColumnLayout {
        anchors.centerIn: parent
        width: Math.min(240, parent.width - 2 * Theme.padding)
        spacing: 12

        Label {
            text: place.measured ? Math.round(100 * place.status.fraction) + "%" : ""
            visible: text !== ""
            type: Type.LargeTitle
            design: Type.Serif
            weight: Font.Light
            color: Theme.accent
            Layout.alignment: Qt.AlignHCenter
        }
        Spinner {
            visible: !place.measured
            implicitWidth: 32
            implicitHeight: 32
            Layout.alignment: Qt.AlignHCenter
        }
        IndicatorBar {
            progress: place.measured ? place.status.fraction : undefined
            implicitHeight: 3
            Layout.fillWidth: true
        }
        Label {
            text: place.status.text
            type: Type.Callout
            color: Theme.secondary
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            Layout.fillWidth: true
        }
        Button {
            look: Button.Lowkey
            text: qsTr("Cancel")
            color: Theme.secondary
            Accessible.name: qsTr("Cancel this run")
            Layout.alignment: Qt.AlignHCenter
            onClicked: DiffusionEngine.cancel()
        }
    }
}

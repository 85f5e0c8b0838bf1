import QtQuick
import Tindrel.Studio

// Where the pictures come from that steer the next run.
Column {
    spacing: 4

    PanelButton {
        anchors.horizontalCenter: parent.horizontalCenter
        visible: !PromptPanel.isVideoRoute
        text: qsTr("Sketch")
        symbol: "pencil.and.outline"
        onClicked: Conditioning.openSketch()
    }
    PanelButton {
        anchors.horizontalCenter: parent.horizontalCenter
        text: qsTr("Image")
        symbol: Conditioning.hasStartingImage ? "checkmark.circle" : "camera"
        Accessible.name: qsTr("Choose a starting image")
        onClicked: Conditioning.pickImage()
    }
    PanelButton {
        anchors.horizontalCenter: parent.horizontalCenter
        text: qsTr("Control")
        symbol: Conditioning.hasControlImage ? "checkmark.circle" : "squareshape.squareshape.dashed"
        Accessible.name: qsTr("Choose a control image")
        onClicked: Conditioning.pickControl()
    }
}

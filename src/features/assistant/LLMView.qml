import QtQuick
import QtQuick.Layouts
import Tindrel.Assistant
import Tindrel.Ui

// A model program of one's own: the prompt goes in, and its answer takes the prompt's place.
Item {
    ColumnLayout {
        anchors.fill: parent
        anchors.topMargin: PageMargins.top + Theme.padding
        anchors.bottomMargin: PageMargins.bottom + Theme.padding
        anchors.leftMargin: Math.max(Theme.padding, (parent.width - 672) / 2)
        anchors.rightMargin: anchors.leftMargin
        spacing: 12

        Card {
            implicitHeight: files.height + 2 * Theme.spacing
            Layout.fillWidth: true

            ColumnLayout {
                id: files

                x: Theme.spacing
                y: Theme.spacing
                width: parent.width - 2 * x
                spacing: 2

                FileRow {
                    title: qsTr("Program")
                    file: LocalModel.program
                    symbol: "terminal"
                    onClicked: LocalModel.chooseProgram()
                }
                FileRow {
                    title: qsTr("Model file")
                    file: LocalModel.modelFile
                    symbol: "cpu"
                    onClicked: LocalModel.chooseModelFile()
                }
            }
        }
        TextArea {
            id: editor

            framed: true
            text: LocalModel.text
            readOnly: LocalModel.inferencing
            placeholderText: qsTr("Write a prompt for your own program")
            focus: true
            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.minimumHeight: 168
            onEdited: LocalModel.text = text

            Binding on text { value: LocalModel.text }
        }
        Button {
            text: LocalModel.inferencing ? qsTr("Stop") : qsTr("Submit")
            symbol: LocalModel.inferencing ? "stop" : "arrow.up"
            look: LocalModel.inferencing ? Button.Regular : Button.Prominent
            Layout.alignment: Qt.AlignHCenter
            onClicked: LocalModel.inferencing ? LocalModel.stopLocalModel() : LocalModel.runLocalModel(editor.text)
        }
    }
}

import QtQuick
import QtQuick.Layouts
import Tindrel.Assistant
import Tindrel.Ui

// A program of one's own: the prompt goes in, and its answer takes the prompt's place.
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
                    file: UserProgram.program
                    symbol: "terminal"
                    onClicked: UserProgram.chooseProgram()
                }
                FileRow {
                    title: qsTr("Model file")
                    file: UserProgram.modelFile
                    symbol: "cpu"
                    onClicked: UserProgram.chooseModelFile()
                }
            }
        }
        TextArea {
            id: editor

            framed: true
            text: UserProgram.text
            readOnly: UserProgram.inferencing
            placeholderText: qsTr("Write a prompt for your own program")
            focus: true
            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.minimumHeight: 168
            onEdited: UserProgram.text = text

            Binding on text { value: UserProgram.text }
        }
        Button {
            text: UserProgram.inferencing ? qsTr("Stop") : qsTr("Submit")
            symbol: UserProgram.inferencing ? "stop" : "arrow.up"
            look: UserProgram.inferencing ? Button.Regular : Button.Prominent
            Layout.alignment: Qt.AlignHCenter
            onClicked: UserProgram.inferencing ? UserProgram.stopLocalModel() : UserProgram.runLocalModel(editor.text)
        }
    }
}

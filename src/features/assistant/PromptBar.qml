import QtQuick
import QtQuick.Layouts
import Tindrel.Assistant
import Tindrel.Ui

// The field for the next question, typed or dictated.
Panel {
    id: bar

    required property SpeechRecognizer speech
    readonly property bool waits: LLMEngine.chatTask.running

    signal sent

    height: Math.max(68, Math.min(336, field.implicitHeight + 2 * Theme.padding, 96 + field.implicitHeight))
    radius: Theme.mediumRadius
    enabled: !waits
    border.width: 1
    border.color: field.activeFocus ? Theme.accent : Theme.line

    // Whoever points at it wants to type, unless another text is being edited.
    HoverHandler {
        onHoveredChanged: {
            const focused = bar.Window.activeFocusItem;
            if (bar.enabled && !(focused instanceof TextEdit && !focused.readOnly))
                field.forceActiveFocus();
        }
    }

    RowLayout {
        anchors.fill: parent
        anchors.margins: Theme.padding
        anchors.rightMargin: 10
        spacing: Theme.spacing

        TextArea {
            id: field

            placeholderText: qsTr("Tindrel Assistant")
            sends: true
            focus: true
            Layout.fillWidth: true
            Layout.fillHeight: true
            onEdited: {
                if (text === LLMEngine.prompt)
                    return;
                bar.speech.cancelRecording();
                LLMEngine.prompt = text;
            }
            onSent: bar.sent()

            Binding on text { value: LLMEngine.prompt }
        }
        Spinner {
            visible: bar.waits
            Layout.preferredWidth: 24
            Layout.preferredHeight: 24
            Layout.alignment: Qt.AlignVCenter
        }
        Button {
            id: stop

            visible: !bar.waits && LLMEngine.readAloud.isPlaying
            look: Button.Icon
            symbol: "stop"
            color: Theme.tertiary
            Accessible.name: qsTr("Stop reading aloud")
            Layout.alignment: Qt.AlignBottom
            onClicked: LLMEngine.readAloud.pausePlayback()

            Shortcut {
                sequence: "Ctrl+."
                enabled: stop.visible && stop.enabled
                onActivated: stop.clicked()
            }
        }
        Button {
            id: dictation

            visible: !bar.waits && !LLMEngine.readAloud.isPlaying
            look: Button.Icon
            symbol: bar.speech.isRecording ? "mic" : "mic.fill"
            color: bar.speech.isRecording ? Theme.accentRed : Theme.secondary
            Accessible.name: bar.speech.isRecording ? qsTr("Stop dictating") : qsTr("Dictate")
            Layout.alignment: Qt.AlignBottom
            onClicked: bar.speech.isRecording ? bar.speech.stopRecording() : bar.speech.startRecording(LLMEngine.prompt)

            Shortcut {
                sequence: "Ctrl+L"
                enabled: dictation.visible && dictation.enabled
                onActivated: dictation.clicked()
            }
        }
        Button {
            visible: !bar.waits
            look: Button.Icon
            symbol: "arrow.up"
            color: Theme.accent
            Accessible.name: qsTr("Send")
            Layout.alignment: Qt.AlignBottom
            onClicked: bar.sent()
        }
    }
}

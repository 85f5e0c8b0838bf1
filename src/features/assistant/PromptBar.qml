import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Tindrel.Assistant
import Tindrel.Ui

// The field for the next question, typed or dictated.
Panel {
    id: bar

    required property SpeechRecognizer speech
    readonly property bool waits: LLMEngine.chatTask.running
    readonly property real textHeight: field.implicitHeight // all of it
    readonly property bool beneathMenu: { // which has the keys
        let around = Window.activeFocusItem;
        while (around && around !== T.Overlay.overlay)
            around = around.parent;
        return around !== null;
    }

    signal sent

    // Whoever points at it wants to type, and so does who has read an answer, unless another text is being edited.
    function takeFocus(): void {
        const focused = Window.activeFocusItem;
        const isEditing = focused instanceof TextInput || (focused instanceof TextEdit && !focused.readOnly);
        if (!isEditing)
            edit();
    }
    function edit(): void {
        field.forceActiveFocus();
    }

    height: Math.max(68, Math.min(336, Window.height / 2, line.implicitHeight + 2 * line.anchors.margins))
    radius: Theme.mediumRadius
    border.width: 1
    border.color: field.activeFocus ? Theme.accent : Theme.line
    onWaitsChanged: if (!waits) takeFocus()

    HoverHandler {
        onHoveredChanged: if (!bar.waits && !bar.beneathMenu) bar.takeFocus()
    }

    Connections {
        target: bar.speech
        function onRecognized(text) {
            LLMEngine.prompt = text;
            field.edit.cursorPosition = field.edit.length; // typing goes on behind what was said
        }
    }

    ClickShield {}
    RowLayout {
        id: line

        anchors.fill: parent
        anchors.margins: 10
        spacing: Theme.spacing

        TextArea {
            id: field

            placeholderText: qsTr("Tindrel Assistant")
            sends: true
            focus: true
            enabled: !bar.waits
            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.margins: 6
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
            visible: bar.waits
            look: Button.Icon
            symbol: "stop"
            color: Theme.tertiary
            Accessible.name: qsTr("Stop")
            Layout.alignment: Qt.AlignVCenter
            onClicked: LLMEngine.stopWaiting()
        }
        GridLayout {
            visible: !bar.waits
            columns: Window.height < 480 ? 2 : 1 // side by side they leave room for the answers
            columnSpacing: Theme.spacing
            rowSpacing: 6
            Layout.fillHeight: true

            Button {
                visible: LLMEngine.readAloud.isPlaying
                look: Button.Icon
                symbol: "stop"
                color: Theme.tertiary
                Accessible.name: qsTr("Stop reading aloud")
                onClicked: LLMEngine.readAloud.pausePlayback()
            }
            Button {
                id: dictation

                visible: !LLMEngine.readAloud.isPlaying
                look: Button.Icon
                symbol: bar.speech.isRecording ? "mic" : "mic.fill"
                helpBeside: true
                color: bar.speech.isRecording ? Theme.accentRed : Theme.secondary
                Accessible.name: bar.speech.isRecording ? qsTr("Stop dictating") : qsTr("Dictate")
                onClicked: bar.speech.isRecording ? bar.speech.stopRecording() : bar.speech.startRecording(LLMEngine.prompt)

                Shortcut {
                    sequence: "Ctrl+L"
                    enabled: dictation.visible && dictation.enabled
                    onActivated: dictation.clicked()
                }
            }
            Item {
                visible: parent.columns === 1
                Layout.fillHeight: true
            }
            Button {
                look: Button.Icon
                symbol: "arrow.up"
                color: Theme.accent
                Accessible.name: qsTr("Send")
                onClicked: bar.sent()
            }
        }
    }
}

import QtQuick
import Tindrel.Assistant
import Tindrel.Services
import Tindrel.Ui

// The conversation with the assistant, and below it the field for the next question.
Item {
    id: page

    SpeechRecognizer {
        id: speech

        onFailed: reason => Presenter.showToast(qsTr("Dictation has ended"), reason, "mic")
    }

    // What was said belongs to the draft for which it was said.
    Connections {
        target: LLMEngine
        function onActiveChatChanged() { speech.cancelRecording(); }
    }
    Connections {
        target: LLMEngine.chatTask
        function onRunningChanged() { speech.cancelRecording(); }
    }

    ListView {
        id: column

        readonly property real lastY: originY + contentHeight + bottomMargin - height

        function toEnd(): void {
            positionViewAtEnd(); // which makes the last rows, and with them the end
            contentY = Math.max(originY - topMargin, lastY);
        }

        anchors.fill: parent
        topMargin: PageMargins.top + chats.height + 2 * Theme.padding
        bottomMargin: PageMargins.bottom + bar.height + 2 * Theme.padding
        model: LLMEngine.messages
        keyNavigationEnabled: false
        highlightFollowsCurrentItem: false
        currentIndex: -1 // the message that is being corrected
        onCurrentIndexChanged: if (currentIndex < 0) bar.edit()
        ScrollBar.vertical: ScrollBar {}
        delegate: ChatMessageView {}

        FollowFocus {
            flickable: column
            topInset: column.topMargin
            bottomInset: column.bottomMargin
        }
        Connections {
            target: LLMEngine
            function onActiveChatChanged() {
                column.currentIndex = -1;
                column.toEnd();
            }
            function onAnswered() { column.toEnd(); }
            function onPromptChanged() { // its row grows with it
                if (column.contentY > column.lastY - 40)
                    column.toEnd();
            }
        }
        Component.onCompleted: toEnd()
    }

    ChatMenuButton {
        id: chats

        anchors.horizontalCenter: parent.horizontalCenter
        y: PageMargins.top + Theme.spacing
    }

    PromptBar {
        id: bar

        anchors.horizontalCenter: parent.horizontalCenter
        y: parent.height - PageMargins.bottom - height - Theme.spacing
        width: Math.min(696, parent.width - 2 * Theme.padding)
        speech: speech
        onSent: LLMEngine.submit()
    }
}

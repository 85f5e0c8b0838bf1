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

        // The end stays in view, whatever grows there, until somebody scrolls away from it or corrects a question.
        readonly property real lastY: originY + contentHeight + bottomMargin - height
        property real knownLastY // when it moves, `contentY` doesn't tell what somebody looks at
        property bool atEnd: true

        function toEnd(): void {
            positionViewAtEnd(); // which makes the last rows, and with them the end
            knownLastY = lastY;
            contentY = Math.max(originY - topMargin, lastY);
            atEnd = true;
        }
        function followEnd(): void {
            if (atEnd && currentIndex < 0)
                toEnd();
            else
                knownLastY = lastY;
        }

        anchors.fill: parent
        topMargin: PageMargins.top + chats.height + 2 * Theme.padding
        bottomMargin: PageMargins.bottom + bar.height + 2 * Theme.padding
        model: LLMEngine.messages
        keyNavigationEnabled: false
        highlightFollowsCurrentItem: false
        currentIndex: -1 // the message that is being corrected
        onCurrentIndexChanged: if (currentIndex < 0) bar.edit()
        onLastYChanged: Qt.callLater(followEnd) // qmllint disable
        onContentYChanged: if (lastY === knownLastY) atEnd = contentY > lastY - 40
        ScrollBar.vertical: ScrollBar {}
        delegate: ChatMessageView {}

        FollowFocus { flickable: column }
        Connections {
            target: LLMEngine
            function onActiveChatChanged() {
                column.currentIndex = -1;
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
        onSent: {
            LLMEngine.submit();
            column.toEnd();
        }
    }
}

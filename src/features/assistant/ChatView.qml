pragma ComponentBehavior: Bound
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
        readonly property real lastY: originY + contentHeight + bottomMargin - height // a guess without the last row
        property real endY // when the end was last seen
        property int endCount // of messages, then
        property bool atEnd: true
        // The draft stands in the field, too. Its row is left out where it would take most of the room for the answers.
        readonly property bool showsDraft: 2 * (bar.textHeight + 2 * Theme.padding) < height - topMargin - bottomMargin

        function toEnd(): void {
            if (!itemAtIndex(count - 1)) {
                positionViewAtEnd(); // which makes it, and with it the end
                contentY -= 1; // moved once more, the list also makes those above it
            }
            contentY = Math.max(originY - topMargin, lastY);
            endY = contentY;
            endCount = count;
            atEnd = true;
        }
        function followEnd(): void {
            if (atEnd && !moving && currentIndex < 0)
                toEnd();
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
        onContentYChanged: {
            const isReached = itemAtIndex(count - 1) !== null && contentY > lastY - 40;
            const makesRoom = count !== endCount && !moving; // the list itself, for an answer: `followEnd` comes next
            atEnd = isReached || (atEnd && (makesRoom || contentY > endY - 40)); // which may have moved on since
            if (isReached) {
                endY = lastY;
                endCount = count;
            }
        }
        // The end has moved on, or was overshot: `toEnd` makes the rows above it, too. Otherwise slow strokes lead away.
        onMovementEnded: if (lastY > endY + 1 || contentY > lastY) followEnd()
        ScrollBar.vertical: ScrollBar {}
        delegate: ChatMessageView {
            leftOut: index === column.count - 1 && !column.showsDraft
        }

        FollowFocus { flickable: column }
        Connections {
            target: LLMEngine
            function onActiveChatChanged() {
                column.currentIndex = -1;
                column.toEnd();
                bar.takeFocus(); // before a menu gives the keys back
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

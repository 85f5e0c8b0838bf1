pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.OnDevice
import Tindrel.Services
import Tindrel.Ui

// Answers from a language model that runs on this machine.
Item {
    id: page

    enum DisplayStyle { Plain, Markdown }

    readonly property MLXLLMEngine llm: chat.llm
    property int selectedDisplayStyle: MLXChatView.Markdown
    readonly property real gap: height < 480 ? 4 : 12 // low windows leave the room to the answer

    function generate(): void {
        if (!llm.running)
            chat.generate(prompt.text);
    }

    MLXChat { id: chat }
    Connections {
        target: page.llm
        enabled: LastAnswer.account !== "" // the page outlives it a little
        function onOutputChanged() { LastAnswer.answer = page.llm.output; }
    }
    DeviceStat { id: deviceStat }

    ColumnLayout {
        anchors.fill: parent
        anchors.topMargin: PageMargins.top + page.gap + 4
        anchors.bottomMargin: PageMargins.bottom + page.gap + 4
        anchors.leftMargin: Math.max(Theme.padding, (parent.width - 672) / 2)
        anchors.rightMargin: anchors.leftMargin
        spacing: page.gap

        RowLayout {
            spacing: Theme.padding

            Label {
                text: page.llm.modelInfo
                type: Type.Footnote
                color: Theme.secondary
                wrapMode: Text.Wrap
                Layout.fillWidth: true
            }
            Label {
                readonly property var status: page.llm.status

                text: status.state === JobStatus.InProgressIndefinite ? status.text : page.llm.stat.trim()
                type: Type.Footnote
                color: Theme.secondary
            }
        }
        RowLayout {
            spacing: Theme.spacing

            IconLabel {
                id: memory

                text: qsTr("Memory Usage: %1").arg(deviceStat.active)
                symbol: "info.circle.fill"
                color: Theme.secondary
                font: Type.font(Type.Footnote)

                HelpTag { text: deviceStat.details }
            }
            Item { Layout.fillWidth: true }
            Spinner {
                visible: page.llm.running
                Layout.preferredWidth: 20
                Layout.preferredHeight: 20
            }
            Segments {
                choices: [qsTr("Plain"), qsTr("Markdown")]
                current: page.selectedDisplayStyle
                onChosen: index => page.selectedDisplayStyle = index
            }
            Button {
                text: qsTr("Copy Output")
                symbol: "doc.on.doc.fill"
                enabled: LastAnswer.answer !== ""
                onClicked: chat.copy(LastAnswer.answer)
            }
        }
        Card {
            Layout.fillWidth: true
            Layout.fillHeight: true

            Flickable {
                id: scroll

                function showEnd(): void {
                    contentY = Math.max(0, contentHeight - height);
                }

                anchors.fill: parent
                anchors.margins: Theme.padding
                contentHeight: reply.height
                clip: true
                onContentHeightChanged: showEnd()
                ScrollBar.vertical: ScrollBar {}

                Column {
                    id: reply

                    width: scroll.width - Theme.padding

                    TextEdit {
                        visible: page.selectedDisplayStyle === MLXChatView.Plain
                        width: parent.width
                        text: visible ? LastAnswer.answer : ""
                        textFormat: TextEdit.PlainText
                        font: Type.font(Type.Body)
                        color: Theme.primary
                        selectionColor: Theme.accent
                        selectedTextColor: Theme.accentText
                        wrapMode: TextEdit.Wrap
                        readOnly: true
                        selectByMouse: true
                        Accessible.name: text
                    }
                    MarkdownText {
                        visible: page.selectedDisplayStyle === MLXChatView.Markdown
                        width: parent.width
                        markdown: visible ? LastAnswer.answer : ""
                        onLinkActivated: link => WebPages.open(link)
                    }
                }
            }
        }
        RowLayout {
            spacing: Theme.spacing
            enabled: !page.llm.running
            opacity: enabled ? 1 : 0.42

            TextField {
                id: prompt

                framed: true
                text: LastAnswer.question
                placeholderText: qsTr("prompt")
                focus: true
                Layout.fillWidth: true
                onTextEdited: LastAnswer.question = text
                onAccepted: page.generate()
                Component.onCompleted: if (text === LastAnswer.example) selectAll()
            }
            Button {
                text: qsTr("generate")
                look: Button.Prominent
                Layout.preferredHeight: prompt.implicitHeight
                onClicked: page.generate()
            }
        }
    }
}

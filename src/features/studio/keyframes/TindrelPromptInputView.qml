pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Studio
import Tindrel.Ui

// The prompt at length: what should not be in the picture, and the styles it may take.
//
// No layout holds both columns: it would leave the first as it was when the prompt has changed before this is first
// shown, and needs as much room as before by chance.
Item {
    id: view

    implicitHeight: words.implicitHeight

    StoredValue {
        id: enableNegative
        key: "enable_negative_prompt_input"
    }

    ColumnLayout {
        id: words

        anchors { fill: parent; rightMargin: tools.width + Theme.padding }
        spacing: Theme.spacing

        Label {
            text: qsTr("Prompt")
            type: Type.Headline
            weight: Font.Light
            color: Theme.hierarchyMedium
        }
        PromptField {
            id: prompt

            placeholderText: qsTr("Enter a prompt...")
            text: Prompts.prompt
            focus: true
            Layout.fillWidth: true
            Layout.maximumHeight: 140
            onEdited: Prompts.prompt = text
        }
        Button {
            look: Button.Lowkey
            text: qsTr("Negative Prompt")
            trailingSymbol: enableNegative.value ? "circle.circle.fill" : "circle"
            symbolSize: 9
            color: enableNegative.value ? Theme.primary : Theme.secondary
            font: Type.font(Type.Headline, Type.Sans, Font.Light)
            horizontalPadding: 0
            Accessible.role: Accessible.CheckBox
            Accessible.checked: enableNegative.value
            onClicked: {
                enableNegative.value = !enableNegative.value;
                (enableNegative.value ? negativePrompt : prompt).forceActiveFocus();
            }
        }
        PromptField {
            id: negativePrompt

            visible: enableNegative.value
            isNegative: true
            placeholderText: qsTr("Enter a negative prompt...")
            text: Prompts.negativePrompt
            Layout.fillWidth: true
            Layout.maximumHeight: 140
            onEdited: Prompts.negativePrompt = text
        }
        Label {
            visible: PromptPanel.isVideoRoute && Prompts.count > 2
            text: qsTr("Keyframe")
            type: Type.Headline
            weight: Font.Light
            color: Theme.hierarchyMedium
        }
        Divider {
            Layout.fillWidth: true
        }
        GridView {
            id: styles

            readonly property int columns: Math.max(1, Math.floor(width / 205))

            clip: true
            cellWidth: Math.floor(width / columns)
            cellHeight: 30
            boundsBehavior: Flickable.StopAtBounds
            model: Prompts.styles
            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.preferredHeight: 240

            delegate: SwizzleButton {
                required property var modelData

                width: styles.cellWidth
                height: styles.cellHeight
                swizzle: modelData
            }
        }
    }
    ColumnLayout {
        id: tools

        anchors.right: parent.right
        spacing: 0

        Button {
            look: Button.Lowkey
            color: Theme.secondary
            symbol: "slider.horizontal.3"
            Accessible.name: qsTr("Generator Settings")
            help: Accessible.name + ": " + RunForecast.settings
            onClicked: Presenter.studio.open("aiSettings")
        }
        Button {
            look: Button.Lowkey
            color: Theme.secondary
            symbol: "eyedropper"
            Accessible.name: qsTr("Prompt from an image")
            onClicked: Presenter.studio.open("clipInterrogator")
        }
        Button {
            look: Button.Lowkey
            color: Theme.secondary
            symbol: "questionmark.circle"
            Accessible.name: qsTr("About negative prompts")
            onClicked: Prompts.explainNegativePrompts()
        }
    }
}

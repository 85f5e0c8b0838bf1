import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Ui

ColumnLayout {
    id: page

    readonly property string title: qsTr("Assistant Settings")

    spacing: Theme.padding

    Label {
        text: page.title
        type: Type.Title
        design: Type.Serif
        weight: Font.Bold
        wrapMode: Text.Wrap
        Layout.fillWidth: true
    }
    Divider { Layout.fillWidth: true }
    Label {
        text: qsTr("OpenAI API Key")
        type: Type.Title2
        design: Type.Serif
        weight: Font.Bold
        color: Qt.alpha(Theme.primary, 0.76)
    }
    TextField {
        enabled: Session.state === Session.SignedIn // it belongs to an account
        placeholderText: enabled ? qsTr("Paste your API key from %1").arg(Links.chatKeysHost)
                                 : qsTr("Sign in to use your own API key")
        echoMode: TextInput.Password
        color: Theme.secondary
        framed: true
        Layout.fillWidth: true
        onTextEdited: ChatKey.openAIKey = text

        Binding on text { value: ChatKey.openAIKey }
    }
    Label {
        visible: ChatKey.problem !== ""
        text: qsTr("The key will be forgotten when you sign out or quit. %1").arg(ChatKey.problem)
        type: Type.Footnote
        color: Theme.secondary
        wrapMode: Text.Wrap
        Layout.fillWidth: true
    }
    Label {
        text: qsTr("Reading aloud")
        type: Type.Title2
        design: Type.Serif
        weight: Font.Bold
        color: Qt.alpha(Theme.primary, 0.76)
        Layout.topMargin: Theme.spacing
    }
    Toggle {
        text: qsTr("Read answers aloud")
        checked: dictate.value
        Layout.fillWidth: true
        onToggled: dictate.value = checked

        StoredValue { id: dictate; key: "dictate" }
    }
    RowLayout {
        spacing: Theme.padding

        Label { text: qsTr("Speed") }
        Slider {
            from: rate.lowest
            to: rate.highest
            stepSize: 0.1
            snapMode: Slider.SnapAlways
            value: rate.value
            Accessible.name: qsTr("Speed")
            Layout.fillWidth: true
            onMoved: rate.value = value

            StoredValue { id: rate; key: "playback_rate" }
        }
        Label {
            text: rate.value.toFixed(1) + " ×"
            color: Theme.secondary
            horizontalAlignment: Text.AlignRight
            Layout.preferredWidth: 40
        }
    }
}

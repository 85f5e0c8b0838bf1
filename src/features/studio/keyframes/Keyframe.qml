import QtQuick
import Tindrel.Studio
import Tindrel.Ui

// One prompt of a video: the picture that it gave last, and its words.
Column {
    id: keyframe

    required property var entry // its row in Prompts
    property bool showsTexts: true

    spacing: Theme.spacing

    TapHandler {
        acceptedButtons: Qt.RightButton
        onTapped: menu.popup()
    }
    FilmTile {
        width: keyframe.width
        height: width
        active: keyframe.entry.active
        lit: active && String(keyframe.entry.pictureURL) !== ""
        Accessible.name: qsTr("Keyframe %1").arg(keyframe.entry.index + 1)
        onClicked: Prompts.select(keyframe.entry.promptID)
        Keys.onMenuPressed: menu.popup()
        Keys.onDeletePressed: Prompts.remove(keyframe.entry.promptID)
        Keys.onShortcutOverride: event => event.accepted = event.key === Qt.Key_Delete // and no result under the pointer

        Picture {
            anchors.fill: parent
            source: keyframe.entry.pictureURL
            radius: Theme.mediumRadius
            hasGround: false
        }
        Menu {
            id: menu

            MenuItem {
                text: qsTr("Use Seed")
                symbol: "drop"
                onTriggered: Prompts.useSeedOf(keyframe.entry.promptID)
            }
            MenuItem {
                text: qsTr("Use Settings")
                symbol: "gearshape.arrow.triangle.2.circlepath"
                onTriggered: Prompts.useSettingsOf(keyframe.entry.promptID)
            }
            MenuDivider {}
            MenuItem {
                enabled: Prompts.count > 1
                text: qsTr("Remove")
                symbol: "minus.circle"
                onTriggered: Prompts.remove(keyframe.entry.promptID)
            }
        }
    }
    Flickable {
        visible: keyframe.showsTexts
        width: keyframe.width
        height: 160
        contentHeight: texts.height
        boundsBehavior: Flickable.StopAtBounds
        clip: true

        Column {
            id: texts

            width: parent.width
            spacing: 6

            Label {
                visible: text !== ""
                width: parent.width
                text: keyframe.entry.prompt
                type: Type.Title3
                design: Type.Serif
                weight: Font.Light
                wrapMode: Text.Wrap
            }
            Label {
                visible: text !== ""
                width: parent.width
                text: keyframe.entry.negativePrompt
                type: Type.Title3
                design: Type.Serif
                weight: Font.Light
                italic: true
                color: Theme.secondary
                wrapMode: Text.Wrap
            }
            Fact {
                value: keyframe.entry.seed
                design: Type.Monospaced
                name: qsTr("Seed")
            }
        }
    }
}

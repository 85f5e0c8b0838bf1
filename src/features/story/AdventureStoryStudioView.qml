import QtQuick
import QtQuick.Layouts
import Tindrel.Story
import Tindrel.Ui

// A story to read, and to pass on.
ColumnLayout {
    id: page

    readonly property string title: qsTr("Autopilot Adventure")

    spacing: Theme.spacing

    RowLayout {
        Label {
            text: page.title
            type: Type.Title
            design: Type.Serif
            weight: Font.Bold
            color: Qt.alpha(Theme.primary, 0.76)
            wrapMode: Text.Wrap
            Layout.fillWidth: true
        }
        Button {
            id: share

            look: Button.Icon
            material: false
            borderWidth: 0
            symbol: "square.and.arrow.up"
            color: Theme.secondary
            Accessible.name: qsTr("Share")
            onClicked: shares.popup(share, 0, share.height)

            Menu {
                id: shares

                MenuItem {
                    text: qsTr("Copy Text")
                    symbol: "character.textbox"
                    onTriggered: AdventureStory.copy()
                }
                MenuItem {
                    text: qsTr("E-Mail")
                    symbol: "text.bubble"
                    onTriggered: AdventureStory.sendByMail()
                }
            }
        }
    }
    Divider {
        Layout.fillWidth: true
        Layout.bottomMargin: Theme.padding
    }
    Label {
        text: AdventureStory.text
        design: Type.Serif
        weight: Font.Light
        color: Qt.alpha(Theme.primary, 0.76)
        wrapMode: Text.Wrap
        Layout.fillWidth: true
        Layout.topMargin: Theme.padding
        Layout.bottomMargin: Theme.padding
    }
    Label {
        text: AdventureStory.createdOn
    }
}

pragma ComponentBehavior: Bound
import QtQuick
import QtQml.Models
import Tindrel.Assistant
import Tindrel.Ui

// Names the open conversation, and leads to the others.
Button {
    id: button

    text: LLMEngine.title
    trailingSymbol: "chevron.down"
    symbolSize: 11
    font: Type.font(Type.Subheadline)
    width: Math.min(implicitWidth, 320)
    padding: 7
    borderColor: active ? Theme.accent : Theme.line
    Accessible.name: qsTr("Conversations")
    onClicked: menu.popup(button, (width - menu.width) / 2, height + 4)

    Menu {
        id: menu

        width: Math.min(implicitWidth, 360)

        MenuItem {
            text: qsTr("New Conversation")
            symbol: "plus"
            onTriggered: LLMEngine.beginChat()
        }
        MenuDivider {}
        MenuItem {
            text: qsTr("Move to Trash")
            symbol: "trash"
            destructive: true
            enabled: !LLMEngine.chatTask.running
            onTriggered: LLMEngine.deleteChat()
        }
        MenuDivider {}

        Instantiator {
            model: LLMEngine.chatRequests
            delegate: MenuItem {
                required property int index
                required property string name

                text: name
                checked: index === LLMEngine.activeChatIndex
                onTriggered: LLMEngine.openChat(index)
            }
            onObjectAdded: (index, item) => menu.insertItem(index + 4, item)
            onObjectRemoved: (index, item) => menu.removeItem(item)
        }
    }
}

pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Assistant
import Tindrel.Services
import Tindrel.Ui

// One message of the conversation. The user's own can be corrected and sent again. The one being corrected is the
// current item of its list, which keeps it, and the caret in it, wherever the list is scrolled.
Item {
    id: row

    required property int index
    required property string role
    required property string content

    property bool leftOut: false // unless it is being corrected

    readonly property bool isOwn: role === "user"
    readonly property int textOffset: 3 // its first line stands beside the middle of the picture
    readonly property bool editMode: ListView.isCurrentItem
    property bool hovering: false

    function edit(on: bool): void {
        ListView.view.currentIndex = on ? index : -1;
    }
    function resubmit(): void {
        if (content.trim() === "")
            return;
        edit(false);
        LLMEngine.resubmit(index);
    }
    function comeIntoView(): void {
        const list = ListView.view;
        const top = y - list.contentY;
        if (top + height < list.topMargin || top > list.height - list.bottomMargin)
            list.positionViewAtIndex(index, ListView.Center);
    }

    transform: Translate { x: (row.ListView.view.width - row.width) / 2 } // lists of Qt 6.8 set `x`
    width: Math.min(672, ListView.view.width - 2 * Theme.padding)
    visible: role !== "system" && (!leftOut || editMode)
    height: visible ? ground.height + Theme.spacing : 0

    HoverHandler {
        onHoveredChanged: row.hovering = hovered
    }
    TapHandler {
        onTapped: row.hovering = !row.hovering
    }

    Rectangle {
        id: ground

        width: parent.width
        height: line.height + 2 * Theme.padding
        radius: Theme.mediumRadius
        border.width: row.editMode ? 1 : 0
        border.color: Theme.accent
        gradient: Gradient {
            GradientStop { position: 0; color: Qt.alpha(Theme.surface, 0.76) }
            GradientStop { position: 1; color: Qt.alpha(Theme.surface, 0.24) }
        }
    }
    Item { // whose height is known at once, as that of a layout isn't: the list counts on it
        id: line

        readonly property real textX: picture.width + 12
        readonly property real textWidth: width - textX - (row.isOwn ? buttons.width + 12 : 0)

        x: Theme.padding
        y: Theme.padding
        width: parent.width - 2 * Theme.padding
        height: Math.max(picture.height, row.textOffset + (row.editMode ? field : words).implicitHeight,
                         row.isOwn ? buttons.height : 0)

        Avatar {
            id: picture

            visible: row.isOwn
            source: row.isOwn ? Session.picture : ""
            symbol: "person.crop.circle.fill"
        }
        AppIcon {
            visible: !row.isOwn
            size: picture.size
        }
        MarkdownText {
            id: words

            x: line.textX
            y: row.textOffset
            width: line.textWidth
            visible: !row.editMode
            markdown: visible ? row.content : ""
            onLinkActivated: link => WebPages.open(link)
        }
        Lazy {
            id: field

            x: line.textX
            y: row.textOffset
            width: line.textWidth
            visible: row.editMode
            active: row.editMode

            TextArea {
                readonly property bool takesEscape: true

                width: parent.width
                text: row.content
                sends: true
                enabled: !LLMEngine.chatTask.running
                Accessible.name: qsTr("Your message")
                Keys.onEscapePressed: row.edit(false)
                onEdited: {
                    LLMEngine.edit(row.index, text);
                    row.comeIntoView();
                }
                onSent: row.resubmit()
                Component.onCompleted: forceActiveFocus()
            }
        }
        Column {
            id: buttons

            anchors.right: parent.right
            visible: row.isOwn
            enabled: !LLMEngine.chatTask.running
            spacing: Theme.spacing

            Button {
                readonly property bool shown: row.hovering || activeFocus || row.editMode

                look: Button.Icon
                material: false
                borderWidth: 0
                symbol: row.editMode ? "xmark" : "pencil"
                symbolSize: 11
                padding: 6
                color: row.editMode ? Theme.tertiary : Theme.accent
                opacity: shown ? 1 : 0
                scale: shown ? 1 : 0.68
                helpBeside: true
                Accessible.name: row.editMode ? qsTr("Stop editing") : qsTr("Edit message")
                onClicked: row.edit(!row.editMode)

                Behavior on opacity { NumberMotion { curve: Motion.press } }
                Behavior on scale { NumberMotion { curve: Motion.press } }
            }
            Button {
                visible: row.editMode
                look: Button.Icon
                symbol: "arrow.up"
                symbolSize: 11
                padding: 6
                color: Theme.accent
                Accessible.name: qsTr("Send again")
                onClicked: row.resubmit()
            }
        }
    }
}

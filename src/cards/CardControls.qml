import QtQuick
import QtQuick.Layouts
import Tindrel.Cards
import Tindrel.Ui

// What a card shows under the pointer: what was asked for, and what can be done with it.
Item {
    id: controls

    required property GeneratedItem item
    required property bool ofLibrary
    property Component info: null
    property Component action: null
    readonly property real barHeight: panel.height

    signal menuRequested(button: Item)
    signal pressed(modifiers: int) // on its texts, like the picture behind them

    Button {
        anchors { left: parent.left; top: parent.top; margins: 15 }
        look: Button.Icon
        symbol: "arrow.up.left.and.arrow.down.right"
        Accessible.name: qsTr("Full Size")
        onClicked: controls.item.openFullSize()
    }
    Button {
        anchors { right: parent.right; top: parent.top; margins: 15 }
        visible: controls.ofLibrary && controls.item.reusable && !controls.item.isVideo
        color: Theme.accent
        text: qsTr("Create Video")
        trailingSymbol: "chevron.right"
        symbolSize: 10
        font: Type.font(Type.Subheadline)
        onClicked: controls.item.createVideo()
    }
    Panel {
        id: panel

        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: 6 }
        height: content.implicitHeight + 18
        radius: Theme.smallRadius + 3

        MouseArea { // a second click on a button at work isn't one on the picture
            anchors { right: parent.right; bottom: parent.bottom }
            width: action.width + 18
            height: action.height + 18
        }
        ColumnLayout {
            id: content

            anchors { fill: parent; margins: 9 }
            spacing: 6

            Flickable {
                visible: controls.item.showsPrompt && controls.item.prompt + controls.item.negativePrompt !== ""
                contentHeight: texts.height
                clip: true
                boundsBehavior: Flickable.StopAtBounds
                Layout.fillWidth: true
                Layout.preferredHeight: Math.min(63, texts.implicitHeight)

                Column {
                    id: texts

                    width: parent.width
                    spacing: 4

                    TapHandler { // where they can be scrolled, nothing behind them is told
                        gesturePolicy: TapHandler.ReleaseWithinBounds
                        onTapped: controls.pressed(point.modifiers)
                    }

                    Label {
                        width: parent.width
                        visible: text !== ""
                        text: controls.item.prompt
                        weight: Font.Light
                        color: Theme.hierarchyHigh
                        wrapMode: Text.Wrap
                    }
                    Label {
                        width: parent.width
                        visible: text !== ""
                        text: controls.item.negativePrompt
                        weight: Font.Light
                        italic: true
                        color: Theme.hierarchyMedium
                        wrapMode: Text.Wrap
                    }
                }
            }
            RowLayout {
                spacing: Theme.spacing

                Lazy {
                    content: controls.info
                    Layout.fillWidth: true
                }
                Button {
                    look: Button.Lowkey
                    symbol: "ellipsis.circle"
                    symbolSize: 22
                    padding: 4
                    horizontalPadding: 4
                    Accessible.name: qsTr("Actions")
                    onClicked: controls.menuRequested(this)
                }
                Lazy {
                    id: action

                    visible: content !== null
                    content: controls.action
                }
            }
        }
    }
}

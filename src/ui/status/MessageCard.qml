pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

// A message from the service, with a button for each answer that it offers. Its properties are the roles of an
// `Inbox`.
Card {
    id: card

    required property string title
    required property string subtitle
    required property string body
    required property url imageURL
    required property string senderLabel
    required property url senderImageURL
    required property string sent
    required property bool viewed
    required property var actions // texts
    property bool busy: false

    signal shown
    signal answered(string action)

    implicitWidth: 420
    implicitHeight: row.implicitHeight + 2 * Theme.padding
    Component.onCompleted: shown()

    RowLayout {
        id: row

        anchors.fill: parent
        anchors.margins: Theme.padding
        spacing: 12

        Avatar {
            source: card.imageURL
            symbol: "bell.circle"
            size: 39
        }
        ColumnLayout {
            spacing: 2

            Line {
                text: card.title
                type: Type.Title3
                weight: Font.Light
                color: Theme.secondary
            }
            Line {
                text: card.subtitle
                type: Type.Headline
                weight: Font.Light
            }
            Line {
                text: card.body
            }
            RowLayout {
                spacing: 3

                Avatar {
                    visible: String(card.senderImageURL) !== ""
                    source: card.senderImageURL
                    symbol: "circle"
                    size: 15
                }
                Line {
                    text: card.senderLabel
                    type: Type.Headline
                    weight: Font.Light
                    Layout.maximumWidth: Math.ceil(implicitWidth)
                }
                Line {
                    text: card.senderLabel !== "" && card.sent !== "" ? "• " + card.sent : card.sent
                    type: Type.Callout
                    weight: Font.Light
                }
            }
        }
        Repeater {
            model: card.actions

            Button {
                required property string modelData

                look: Button.Icon
                symbol: modelData === "accept" ? "checkmark" : modelData === "decline" ? "xmark" : ""
                color: active ? Theme.accent : Theme.hierarchyLow
                enabled: !card.busy
                implicitWidth: Theme.symbolSize + 2 * padding // also for an answer without a symbol
                implicitHeight: implicitWidth
                help: modelData.charAt(0).toUpperCase() + modelData.slice(1)
                Accessible.name: modelData
                onClicked: card.answered(modelData)
            }
        }
    }
    Rectangle {
        anchors { top: parent.top; right: parent.right; margins: 9 }
        width: 9
        height: 9
        radius: 4.5
        visible: !card.viewed
        color: Theme.accentRed
        Accessible.role: Accessible.Graphic
        Accessible.name: qsTr("Unread")
    }

    component Line: Label {
        visible: text !== ""
        color: Theme.tertiary
        wrapMode: Text.Wrap
        Layout.fillWidth: true
    }
}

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
                color: Theme.secondary
            }
            Line {
                text: card.subtitle
                type: Type.Headline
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
                    text: card.senderLabel !== "" && card.sent !== "" ? card.senderLabel + " • " + card.sent
                                                                 : card.senderLabel + card.sent
                    type: Type.Caption
                }
            }
        }
        Repeater {
            model: card.actions

            Button {
                required property string modelData

                look: Button.Icon
                symbol: ({ accept: "checkmark", decline: "xmark" })[modelData] ?? ""
                color: Theme.hierarchyLow
                enabled: !card.busy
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
        Accessible.role: Accessible.Indicator
        Accessible.name: qsTr("Unread")
    }

    component Line: Label {
        visible: text !== ""
        color: Theme.tertiary
        wrapMode: Text.Wrap
        Layout.fillWidth: true
    }
}

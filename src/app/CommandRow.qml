import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Ui

Button {
    id: row

    required property int index
    required property string title
    required property string description
    required property string image
    required property url imageUrl
    readonly property bool selected: index === CommandPalette.currentRow

    text: title
    look: Button.Cell
    radius: Theme.smallRadius
    fill: selected ? Qt.alpha(Theme.accent, 0.14) : "transparent"
    focusPolicy: Qt.NoFocus // the keys stay with the search field
    Accessible.selected: selected
    onClicked: CommandPalette.activate(index)

    contentItem: RowLayout {
        spacing: Theme.spacing

        Item {
            Layout.preferredWidth: 24
            Layout.preferredHeight: 24

            Symbol {
                anchors.centerIn: parent
                visible: picture.status !== Image.Ready
                name: row.image
                size: 16
                color: row.selected ? Theme.accent : Theme.secondary
            }
            Picture {
                id: picture

                anchors.fill: parent
                source: row.imageUrl
                radius: 6
                hasGround: false
            }
        }
        ColumnLayout {
            spacing: 0

            Label {
                text: row.title
                color: row.selected ? Theme.accent : Theme.primary
                maximumLineCount: 2
                wrapMode: Text.Wrap
                elide: Text.ElideRight
                Layout.fillWidth: true
            }
            Label {
                visible: text !== ""
                text: row.description
                type: Type.Caption
                color: Theme.tertiary
                maximumLineCount: 2
                wrapMode: Text.Wrap
                elide: Text.ElideRight
                Layout.fillWidth: true
            }
        }
    }
}

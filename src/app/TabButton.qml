import QtQuick
import Tindrel.Services
import Tindrel.Ui

Button {
    id: button

    required property string tab // as routes name it
    required property string page
    property url picture
    property real symbolRotation: 0
    property string keys
    property bool showsTitle: true

    readonly property bool selected: Router.tab === tab

    look: Button.Lowkey
    radius: Theme.smallRadius
    padding: 4
    horizontalPadding: Theme.padding
    color: selected ? Theme.accent : Theme.secondary
    Accessible.name: text
    Accessible.selected: selected
    onClicked: Router.open(page)

    contentItem: Column {
        spacing: 2

        Item {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 24
            height: 24

            Symbol {
                anchors.centerIn: parent
                visible: button.picture == ""
                name: button.symbol
                size: 20
                color: button.labelColor
                rotation: button.symbolRotation
            }
            Avatar {
                visible: button.picture != ""
                source: button.picture
            }
        }
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: button.showsTitle
            width: Math.min(implicitWidth, 96) // names may be long
            elide: Text.ElideRight
            text: button.text
            type: Type.Caption2
            design: Type.Monospaced
            color: button.labelColor
        }
    }

    Shortcut {
        sequence: button.keys
        enabled: button.enabled // also while the bar still moves in
        onActivated: button.clicked()
    }
}

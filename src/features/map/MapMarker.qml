import QtQuick
import Tindrel.Ui

// A place on the map. Its tip stands on the point; pointing at it or choosing it says the name.
Item {
    id: marker

    required property string title
    required property string symbol
    property bool selected: false
    readonly property bool named: title !== "" && (selected || hover.hovered || activeFocus)

    width: 30
    height: 36
    z: named ? 1 : 0
    activeFocusOnTab: true
    Accessible.role: Accessible.Graphic
    Accessible.name: title

    HoverHandler { id: hover }

    Item {
        anchors.fill: parent
        scale: marker.named ? 1.15 : 1
        transformOrigin: Item.Bottom

        Behavior on scale { NumberMotion { curve: Motion.press } }

        Rectangle {
            anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 2 }
            width: 10
            height: 10
            rotation: 45
            color: balloon.border.color
        }
        Rectangle {
            id: balloon

            width: parent.width
            height: width
            radius: width / 2
            color: marker.named ? Theme.accentPurple : Theme.accentBlue
            border { width: 2; color: Theme.accentSnow }

            Symbol {
                anchors.centerIn: parent
                name: marker.symbol
                color: Theme.accentSnow
            }
        }
    }
    Rectangle {
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.top; bottomMargin: 9 }
        visible: marker.named
        width: name.width + 2 * 12
        height: name.height + 2 * 6
        radius: Theme.smallRadius
        color: Theme.surface

        Label {
            id: name
            anchors.centerIn: parent
            text: marker.title
            weight: Font.Medium
        }
    }
}

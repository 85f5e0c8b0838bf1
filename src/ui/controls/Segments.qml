pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Tindrel.Ui

// One choice out of a few, side by side.
Rectangle {
    id: segments

    property list<string> choices
    property int current: 0

    signal chosen(int index)

    implicitWidth: row.implicitWidth + 4
    implicitHeight: 32
    radius: height / 2
    color: Theme.backgroundOff
    Accessible.role: Accessible.PageTabList

    Rectangle {
        readonly property Item place: row.children[segments.current] ?? null

        x: 2 + (place ? place.x : 0)
        y: 2
        width: place ? place.width : 0
        height: parent.height - 4
        radius: height / 2
        color: Theme.backgroundOn
        Behavior on x { NumberMotion { curve: Motion.spring } }
    }
    Row {
        id: row
        x: 2
        height: parent.height

        Repeater {
            model: segments.choices

            T.AbstractButton {
                id: choice

                required property string modelData
                required property int index

                implicitWidth: implicitContentWidth + 28
                height: row.height
                text: modelData
                hoverEnabled: true
                focusPolicy: Qt.TabFocus
                Accessible.role: Accessible.PageTab
                Accessible.name: text
                Accessible.selected: segments.current === index
                Accessible.onPressAction: clicked()
                Keys.onReturnPressed: clicked()
                onHoveredChanged: Activity.noticed()
                onPressedChanged: Activity.noticed()
                onClicked: {
                    segments.current = index;
                    segments.chosen(index);
                }

                contentItem: Label {
                    text: choice.text
                    type: Type.Callout
                    weight: segments.current === choice.index ? Font.DemiBold : Font.Normal
                    color: segments.current === choice.index || choice.hovered ? Theme.primary : Theme.secondary
                    horizontalAlignment: Text.AlignHCenter
                    verticalAlignment: Text.AlignVCenter
                }
                FocusRing {
                    control: choice
                    anchors.margins: 2
                    radius: height / 2
                }
            }
        }
    }
}

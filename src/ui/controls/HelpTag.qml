pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Tindrel.Ui

// Explains the item it lies in when the pointer rests there, until it is pressed.
HoverHandler {
    id: handler

    property string text
    property bool pressed: false // the item, and with it the explanation is over
    property bool over: false

    property T.ToolTip tag: null // made when it is first needed
    readonly property Component kind: Component {
        T.ToolTip {
            visible: handler.hovered && !handler.over && handler.text !== ""
            delay: 600
            y: parent ? parent.height + 6 : 0
            x: parent ? (parent.width - width) / 2 : 0
            margins: Theme.spacing
            padding: 6
            horizontalPadding: 10
            implicitWidth: implicitContentWidth + leftPadding + rightPadding
            implicitHeight: implicitContentHeight + topPadding + bottomPadding

            contentItem: Label {
                text: handler.text
                type: Type.Subheadline
            }
            background: Card { radius: Theme.smallRadius }
        }
    }

    onPressedChanged: if (pressed) over = true
    onHoveredChanged: {
        over = pressed;
        if (hovered && text !== "" && !tag)
            tag = kind.createObject(parent);
    }
}

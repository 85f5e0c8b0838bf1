pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Tindrel.Ui

// Explains the item it lies in when the pointer rests there, until it is pressed.
HoverHandler {
    id: handler

    property string text
    property bool beside: false // the item, where something lies below it
    property bool pressed: false // the item, and with it the explanation is over
    property bool over: false

    property T.ToolTip tag: null // made when it is first needed
    readonly property Component kind: Component {
        T.ToolTip {
            visible: handler.hovered && !handler.over && handler.text !== ""
            delay: 600
            x: !parent ? 0 : handler.beside ? parent.width + 6 : (parent.width - width) / 2
            y: !parent ? 0 : handler.beside ? (parent.height - height) / 2 : parent.height + 6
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

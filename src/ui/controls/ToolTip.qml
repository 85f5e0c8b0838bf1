import QtQuick
import QtQuick.Templates as T
import Tindrel.Ui

// Says what a thing is while the pointer rests on it: ToolTip { visible: button.hovered; text: … }
T.ToolTip {
    id: tip

    x: parent ? (parent.width - implicitWidth) / 2 : 0
    y: parent ? parent.height + Theme.spacing : 0
    implicitWidth: implicitContentWidth + leftPadding + rightPadding
    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    margins: Theme.spacing
    padding: 6
    horizontalPadding: 10
    delay: 500
    closePolicy: T.Popup.CloseOnEscape | T.Popup.CloseOnPressOutsideParent

    contentItem: Label {
        text: tip.text
        type: Type.Caption
    }
    background: Rectangle {
        radius: Theme.smallRadius
        color: Theme.surface
        border.width: 1
        border.color: Theme.line
    }
}

import QtQuick
import QtQuick.Templates as T
import Tindrel.Ui

// A small window with an arrow, above the item that it belongs to, or below it where there is no room above.
//
// It holds one item and takes its size.
//
//   Button { id: value; onClicked: popover.open(); Popover { id: popover; Slider { … } } }
T.Popup {
    id: popover

    readonly property real arrow: 7
    readonly property bool above: {
        const room = visible && parent ? parent.mapToItem(null, 0, 0).y : Infinity;
        return room >= implicitHeight + arrow + margins;
    }

    x: parent ? (parent.width - width) / 2 : 0
    y: above || !parent ? -height - arrow : parent.height + arrow
    implicitWidth: contentWidth + leftPadding + rightPadding
    implicitHeight: contentHeight + topPadding + bottomPadding
    contentWidth: contentChildren.length === 1 ? contentChildren[0].implicitWidth : 0
    contentHeight: contentChildren.length === 1 ? contentChildren[0].implicitHeight : 0
    padding: Theme.padding
    margins: Theme.spacing
    focus: true
    closePolicy: T.Popup.CloseOnEscape | T.Popup.CloseOnPressOutsideParent // a press on the parent is its own
    transformOrigin: above ? T.Popup.Bottom : T.Popup.Top

    ReturnFocus { popup: popover }
    onAboutToShow: contentItem.parent.Accessible.name = parent.Accessible.name

    enter: Transition {
        NumberMotion { property: "opacity"; from: 0; to: 1; curve: Motion.smooth }
        NumberMotion { property: "scale"; from: 0.68; to: 1; curve: Motion.spring }
    }
    exit: Transition {
        NumberMotion { property: "opacity"; to: 0; curve: Motion.smooth }
    }

    background: Item {
        Shadow { radius: card.radius }
        Rectangle {
            // The half of it that shows is the arrow. Without room on either side the popover covers its item.
            visible: popover.above || popover.y >= (popover.parent?.height ?? 0)
            x: (popover.parent?.width ?? 0) / 2 - popover.x - width / 2
            y: popover.above ? parent.height - height / 2 - 1 : 1 - height / 2
            width: Math.SQRT2 * popover.arrow
            height: width
            rotation: 45
            color: Theme.surface
            border.width: 1
            border.color: Theme.line
        }
        Card {
            id: card
            anchors.fill: parent
            radius: Theme.mediumRadius
        }
    }
}

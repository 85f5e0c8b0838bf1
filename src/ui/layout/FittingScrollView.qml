import QtQuick

// As wide as what lies in it, at the bottom of its place, and scrolling only where there is not enough room.
Item {
    id: view

    default property alias content: holder.data
    property int orientation: Qt.Horizontal // a vertical one is as high as its content
    readonly property alias scrolls: flickable.interactive
    readonly property alias strip: flickable // for a RouteButton

    // Scrolls a lying row until this item of it is in the middle, as far as that goes.
    function center(item: Item) {
        const middle = item.mapToItem(holder, item.width / 2, 0).x;
        flickable.contentX = Math.max(0, Math.min(middle - flickable.width / 2, flickable.contentWidth - flickable.width));
    }

    implicitWidth: holder.childrenRect.width
    implicitHeight: holder.childrenRect.height

    Flickable {
        id: flickable
        anchors.horizontalCenter: parent.horizontalCenter
        anchors.bottom: parent.bottom
        width: Math.min(view.implicitWidth, view.width)
        height: view.implicitHeight
        contentWidth: view.implicitWidth
        contentHeight: view.implicitHeight
        flickableDirection: view.orientation === Qt.Horizontal ? Flickable.HorizontalFlick : Flickable.VerticalFlick
        interactive: contentWidth > width
        clip: interactive

        Item { id: holder }

        // An upright wheel scrolls a lying row.
        WheelHandler {
            enabled: flickable.interactive
            onWheel: event => {
                const way = event.angleDelta.x || event.angleDelta.y;
                const end = flickable.contentWidth - flickable.width;
                flickable.contentX = Math.max(0, Math.min(flickable.contentX - way, end));
            }
        }
    }
}

import QtQuick

// Makes what lies in it only while it is active. Does the work of a Loader, which Qt 6.4 doesn't let load a component
// from a file whose components are bound.
//
//   Lazy { active: page.isOpen; anchors.fill: parent; PageView { anchors.fill: parent } }
Item {
    id: lazy

    default property Component content
    property bool active: true
    property Item item: null

    function update() {
        if (item) {
            item.destroy();
            item = null;
        }
        if (active && content)
            item = content.createObject(lazy);
    }

    implicitWidth: item ? item.implicitWidth || item.width : 0
    implicitHeight: item ? item.implicitHeight || item.height : 0

    onActiveChanged: update()
    onContentChanged: update()
    Component.onCompleted: if (!item) update()
}

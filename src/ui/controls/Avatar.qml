import QtQuick
import Tindrel.Ui

// Somebody's picture in a circle; a figure stands in while there is none.
Item {
    id: avatar

    property alias source: picture.source
    property real size: 24

    implicitWidth: size
    implicitHeight: size
    Accessible.role: Accessible.Graphic

    Symbol {
        anchors.fill: parent
        visible: picture.status !== Image.Ready
        name: "person.crop.circle"
        size: avatar.size
        color: Theme.secondary
    }
    Image {
        id: picture

        anchors.fill: parent
        sourceSize.width: 2 * avatar.size
        fillMode: Image.PreserveAspectCrop
    }
}

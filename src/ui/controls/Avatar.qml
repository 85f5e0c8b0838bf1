import QtQuick
import Tindrel.Ui

// Somebody's picture in a circle; a figure stands in while there is none.
Item {
    id: avatar

    property url source
    property real size: 24

    implicitWidth: size
    implicitHeight: size

    Symbol {
        visible: picture.status !== Image.Ready
        name: "person.crop.circle"
        size: avatar.size
        color: Theme.secondary
    }
    Picture {
        id: picture

        anchors.fill: parent
        source: avatar.source
        radius: width / 2
        hasGround: false
    }
}

import QtQuick
import Tindrel.Ui

// Somebody's picture in a circle; a symbol stands in while there is none.
Item {
    id: avatar

    property url source
    property real size: 24
    property string symbol: "person.crop.circle"

    implicitWidth: size
    implicitHeight: size

    Symbol {
        visible: picture.status !== Image.Ready
        name: avatar.symbol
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

import QtQuick
import QtQuick.Controls.impl
import Tindrel.Ui

// An icon by its name, in one colour: Symbol { name: "chevron.left"; size: 24 }. Each is a file in symbols/.
Item {
    id: symbol

    property string name
    property real size: Theme.symbolSize
    property color color: Theme.primary

    implicitWidth: size
    implicitHeight: size

    IconImage {
        anchors.centerIn: parent
        visible: symbol.name !== "" // Qt 6.8 goes on showing the last picture
        width: symbol.size
        height: symbol.size
        sourceSize.width: symbol.size
        sourceSize.height: symbol.size
        source: symbol.name === "" ? "" : Qt.resolvedUrl("symbols/" + symbol.name + ".svg")
        color: symbol.color
    }
}

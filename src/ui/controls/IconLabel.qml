import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

// A symbol, a text and another symbol in a row, each where it is given.
Item {
    id: label

    property string text
    property string symbol
    property string trailingSymbol
    property real symbolSize: Theme.symbolSize
    property real spacing: Theme.spacing
    property bool ruled: false // a line fills the room behind the text
    property int alignment: Qt.AlignHCenter
    property color color: Theme.primary
    property font font: Type.font(Type.Body)

    implicitWidth: row.implicitWidth
    implicitHeight: row.implicitHeight

    RowLayout {
        id: row
        x: label.alignment === Qt.AlignLeft ? 0 : (parent.width - width) / 2
        width: label.ruled ? parent.width : Math.min(implicitWidth, parent.width)
        anchors.verticalCenter: parent.verticalCenter
        spacing: label.spacing

        Symbol {
            visible: name !== ""
            name: label.symbol
            size: label.symbolSize
            color: label.color
        }
        Text {
            visible: text !== ""
            text: label.text
            textFormat: Text.PlainText
            font: label.font
            color: label.color
            elide: Text.ElideRight
            Layout.fillWidth: !label.ruled
        }
        Rectangle {
            visible: label.ruled
            implicitHeight: 1.5
            radius: 1
            color: label.color
            Layout.fillWidth: true
        }
        Symbol {
            visible: name !== ""
            name: label.trailingSymbol
            size: label.symbolSize
            color: label.color
        }
    }
}

import QtQuick
import QtQuick.Templates as T
import Tindrel.Ui

T.MenuItem {
    id: item

    property string symbol
    property bool destructive
    readonly property color color: destructive ? Theme.red : Theme.primary

    implicitWidth: implicitContentWidth + leftPadding + rightPadding
    implicitHeight: visible ? implicitContentHeight + topPadding + bottomPadding : 0
    padding: 7
    horizontalPadding: 10
    font: Type.font(Type.Body)
    opacity: enabled ? 1 : 0.42
    Accessible.name: text

    contentItem: IconLabel {
        text: item.text
        symbol: item.checked ? "checkmark" : item.symbol
        trailingSymbol: item.subMenu ? "chevron.right" : ""
        symbolSize: 14
        alignment: Qt.AlignLeft
        color: item.color
        font: item.font
    }
    background: Rectangle {
        radius: Theme.smallRadius
        color: item.highlighted ? Qt.alpha(item.destructive ? Theme.red : Theme.accent, 0.16) : "transparent"
    }
}

import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Tindrel.Ui

T.MenuItem {
    id: item

    property string symbol: (subMenu as Menu)?.symbol ?? ""
    property bool destructive
    readonly property color color: destructive ? Theme.red : Theme.primary

    implicitWidth: implicitContentWidth + leftPadding + rightPadding
    implicitHeight: visible ? implicitContentHeight + topPadding + bottomPadding : 0
    padding: 7
    horizontalPadding: 10
    font: Type.font(Type.Body)
    hoverEnabled: (menu as Menu)?.pointed ?? true
    opacity: enabled ? 1 : 0.42
    Accessible.name: text
    Accessible.onPressAction: if (enabled) triggered()

    enabled: visible // a binding to return to: a plain value would be read while the menu is closed, and stay false
    Binding { // what isn't shown can't be reached, whatever the page binds it to
        target: item
        property: "enabled"
        value: false
        when: !item.visible
    }

    contentItem: RowLayout {
        spacing: Theme.spacing

        Symbol {
            visible: (item.menu as Menu)?.marked ?? false
            name: item.checked ? "checkmark" : item.symbol
            size: 14
            color: item.color
        }
        Label {
            text: item.text
            font: item.font
            color: item.color
            elide: Text.ElideRight
            Layout.fillWidth: true
        }
        Symbol {
            visible: item.subMenu !== null
            name: "chevron.right"
            size: 12
            color: Theme.secondary
        }
    }
    background: Rectangle {
        radius: Theme.smallRadius
        color: item.highlighted ? Qt.alpha(item.destructive ? Theme.red : Theme.accent, 0.16) : "transparent"
    }
}

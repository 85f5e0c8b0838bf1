pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Tindrel.Browser
import Tindrel.Ui

// A tab in the strip: its title, or for the active one the address field.
Item {
    id: item

    required property string tab
    required property string urlString
    required property bool renderGlass
    required property string pageTitle
    required property url favicon
    required property var webView // null until the tab was selected for the first time
    readonly property bool active: WebEngine.activeTab === tab
    readonly property bool awaitsAddress: active && urlString === ""
    readonly property bool wide: pointer.hovered || closeButton.activeFocus
    readonly property string title: pageTitle || urlString.replace(/^https?:\/\/(www\.)?/i, "")
    readonly property real progress: (webView?.loadProgress ?? 0) / 100

    function focusAddress() {
        address.forceActiveFocus();
    }

    width: active ? 336 : wide ? 168 : 108
    height: 37
    Accessible.role: Accessible.PageTab
    Accessible.name: title || qsTr("New Tab")
    Accessible.selected: active
    Accessible.onPressAction: WebEngine.activate(tab)

    Behavior on width { NumberMotion { curve: Motion.smooth } }

    HoverHandler {
        id: pointer
    }
    TapHandler {
        enabled: !item.active
        onTapped: {
            WebEngine.activate(item.tab);
            item.focusAddress();
        }
    }

    Rectangle {
        anchors.fill: parent
        radius: height / 2
        color: item.active ? Theme.material : "transparent"
        border.width: 1
        border.color: item.active ? Theme.accent : Theme.line
    }

    Item {
        id: content

        anchors.fill: parent
        anchors.margins: 2
        anchors.leftMargin: 6
        anchors.rightMargin: 6
        layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software
        layer.effect: ReverseMask { mask: fade }

        Button {
            id: closeButton

            width: 24
            height: 24
            anchors.verticalCenter: parent.verticalCenter
            visible: item.active || item.wide
            look: Button.Icon
            borderWidth: 0
            padding: 2
            symbol: "xmark.circle"
            symbolSize: 20
            color: Theme.secondary
            Accessible.name: qsTr("Close tab")
            onClicked: WebEngine.closeTab(item.tab)
        }
        Picture {
            id: icon

            width: 24
            height: 24
            anchors.verticalCenter: parent.verticalCenter
            visible: !closeButton.visible
            opacity: 0.68
            radius: 12
            hasGround: false
            source: item.webView ? item.webView.icon : item.favicon

            Symbol {
                anchors.centerIn: parent
                visible: icon.status !== Image.Ready
                name: "circle.dotted"
                size: 20
                color: Theme.secondary
            }
        }
        Label {
            x: 32
            width: Math.max(144, parent.width - x)
            anchors.verticalCenter: parent.verticalCenter
            visible: !item.active
            text: item.title || qsTr("New Tab")
            type: Type.Headline
            weight: Font.Normal
            color: Theme.secondary
        }
        AddressField {
            id: address

            x: 32
            width: parent.width - x
            anchors.verticalCenter: parent.verticalCenter
            visible: item.active
            focus: item.awaitsAddress
            address: item.urlString
            actions: [glassEffect]
            onSubmitted: text => {
                if (!WebEngine.load(item.tab, text))
                    return; // it can be mended
                item.webView?.forceActiveFocus();
                restore();
            }
        }
    }

    // The end of the item fades away.
    Item {
        id: fade

        anchors.fill: content
        visible: false
        layer.enabled: true

        Rectangle {
            anchors.fill: parent
            gradient: Gradient {
                orientation: Gradient.Horizontal
                GradientStop { position: 0.8; color: "transparent" }
                GradientStop { position: 1; color: "black" }
            }
        }
    }

    Rectangle {
        id: bar

        x: 36
        y: parent.height - 5
        width: (parent.width - 60) * item.progress
        height: 2
        radius: 1
        visible: item.active && item.progress > 0 && item.progress < 1
        color: Theme.apricot

        Behavior on width { NumberMotion { curve: Motion.smooth } }
    }
    Glow {
        source: bar
        visible: bar.visible
    }

    T.Action {
        id: glassEffect

        text: qsTr("Glass Effect")
        checkable: true
        checked: item.renderGlass
        onTriggered: WebEngine.toggleGlass(item.tab)
    }
    MouseArea { // beside the address field, which has a menu of its own
        width: item.active ? content.x + address.x : parent.width
        height: parent.height
        acceptedButtons: Qt.RightButton
        onClicked: menu.popup()
    }
    Menu {
        id: menu

        MenuItem { action: glassEffect }
    }
    Shortcut {
        sequence: "Ctrl+Shift+W"
        enabled: item.enabled && !item.active && item.wide
        onActivated: WebEngine.closeTab(item.tab)
    }
}

import QtQuick
import Tindrel.Ui

// Something in the middle of the page. A click beside it asks to close it.
Item {
    id: top

    required property bool shown
    required property string view // a file beside this one, read when it is first shown
    property string name // what a click beside it does
    property bool usable: true
    property bool dimmed: false
    property bool takesKeys: true
    readonly property bool hasKeys: enabled && takesKeys
    signal clickedOutside

    anchors.fill: parent
    enabled: shown && usable
    onHasKeysChanged: if (hasKeys) panel.forceActiveFocus() // again, too, when what covered it has gone
    visible: opacity > 0
    opacity: shown ? 1 : 0

    Behavior on opacity { NumberMotion { curve: Motion.smooth } }

    Rectangle {
        anchors.fill: parent
        visible: top.dimmed
        color: Theme.lightShadow
    }
    MouseArea {
        anchors.fill: parent
        hoverEnabled: true // nothing beneath reacts to the pointer
        onClicked: top.clickedOutside()
        onWheel: wheel => wheel.accepted = true
        Accessible.role: Accessible.Button
        Accessible.name: top.name
        Accessible.ignored: top.name === ""
    }
    Shadow {
        anchors.fill: panel
        visible: panel.status === Loader.Ready
    }
    Loader {
        id: panel

        anchors.centerIn: parent
        anchors.verticalCenterOffset: Math.round((PageMargins.top - PageMargins.bottom) / 2) // between the bars
        active: top.visible
        source: Qt.resolvedUrl(top.view + ".qml")
        scale: top.shown ? 1 : 0.96

        Behavior on scale { NumberMotion { curve: Motion.smooth } }
    }
}

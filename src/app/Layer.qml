import QtQuick
import Tindrel.App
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
    signal clickedOutside

    anchors.fill: parent
    onHeightChanged: panel.centre()
    enabled: shown && usable
    visible: shown || opacity > 0 // at once: what is typed next is for it
    opacity: shown ? 1 : 0

    Behavior on opacity { NumberMotion { curve: Motion.smooth } }

    Keys.onPressed: event => ScrollKeys.scroll(event, panel)
    onShownChanged: if (shown) panel.centre()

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
    KeepsKeys {
        place: panel
        enabled: top.takesKeys
    }
    Shadow {
        anchors.fill: panel
        visible: panel.status === Loader.Ready
    }
    Loader {
        id: panel

        // In the middle between the bars when it opens, with the room that it may need later: it grows downwards.
        property real upperEdge: 0
        readonly property real lowest: top.height - PageMargins.bottom - height

        function centre() {
            const largest = Math.max(height, (item as FloatingPanel)?.largestHeight ?? 0);
            upperEdge = Math.round((PageMargins.top + top.height - PageMargins.bottom - largest) / 2);
        }

        anchors.horizontalCenter: parent.horizontalCenter
        y: Math.max(PageMargins.top, Math.min(upperEdge, lowest))
        onLoaded: Qt.callLater(centre) // qmllint disable
        onHeightChanged: if (top.shown && top.opacity < 1) Qt.callLater(centre) // qmllint disable
        active: top.visible
        source: Qt.resolvedUrl(top.view + ".qml")
        Accessible.role: top.takesKeys ? Accessible.Dialog : Accessible.AlertMessage
        Accessible.name: item?.title ?? "" // qmllint disable
        Accessible.description: item?.description ?? "" // qmllint disable
        scale: top.shown ? 1 : 0.96

        Behavior on scale { NumberMotion { curve: Motion.smooth } }
    }
}

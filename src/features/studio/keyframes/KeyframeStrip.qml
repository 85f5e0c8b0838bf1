pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Controls
import Tindrel.Studio
import Tindrel.Ui

// The prompts that a video leads through, side by side. One of them is edited in the panel below.
Item {
    id: strip

    property real tileSize: 368
    property bool showsTexts: true
    readonly property real gap: 36
    readonly property real room: width - actions.width
    readonly property bool scrolls: list.width === room

    implicitHeight: tileSize + (showsTexts ? 168 : 0)

    // The new keyframe comes into view once it has its place.
    function add() {
        Prompts.add();
        arrival.restart();
    }
    function duplicate() {
        Prompts.duplicate();
        arrival.restart();
    }
    Timer {
        id: arrival
        interval: 100
        onTriggered: list.positionViewAtEnd()
    }

    ListView {
        id: list

        x: Math.min(strip.room - width, (strip.width - width + strip.gap) / 2) // the frames in the middle
        width: Math.min(strip.room, count * (strip.tileSize + strip.gap))
        height: parent.height
        orientation: ListView.Horizontal
        boundsBehavior: Flickable.StopAtBounds
        clip: strip.scrolls
        model: Prompts
        ScrollBar.horizontal: ScrollBar { // right below the pictures: the panel hides what is further down
            parent: strip
            x: list.x
            y: strip.tileSize + 5
            width: list.width
            policy: ScrollBar.AlwaysOn
        }

        delegate: Row {
            id: cell

            required property var promptID
            required property string prompt
            required property string negativePrompt
            required property string seed
            required property url pictureURL
            required property bool active
            required property int index

            Keyframe {
                width: strip.tileSize
                entry: cell
                showsTexts: strip.showsTexts
                spacing: strip.scrolls ? 18 : Theme.spacing
            }
            Item {
                width: strip.gap
                height: strip.tileSize

                Symbol {
                    anchors.centerIn: parent
                    visible: cell.index < list.count - 1
                    name: "chevron.right"
                    color: Theme.secondary
                }
            }
        }
    }
    MouseArea { // an upright wheel moves the frames, and at their end the page
        anchors.fill: list
        anchors.bottomMargin: list.height - strip.tileSize
        acceptedButtons: Qt.NoButton
        onWheel: wheel => {
            const way = wheel.angleDelta.x || wheel.angleDelta.y;
            const place = Math.max(0, Math.min(list.contentX - way, list.contentWidth - list.width));
            wheel.accepted = place !== list.contentX;
            list.contentX = place;
        }
    }
    Column {
        id: actions

        x: list.x + list.width
        leftPadding: Theme.spacing
        rightPadding: Theme.padding
        spacing: Theme.spacing

        Button {
            look: Button.Icon
            color: Theme.secondary
            symbol: "plus"
            Accessible.name: qsTr("Add a keyframe")
            onClicked: strip.add()
        }
        Button {
            look: Button.Icon
            color: Theme.secondary
            symbol: "doc.on.doc"
            Accessible.name: qsTr("Duplicate the keyframe")
            onClicked: strip.duplicate()
        }
        Button {
            id: moreButton

            look: Button.Icon
            color: Theme.secondary
            symbol: "ellipsis"
            Accessible.name: qsTr("More for keyframes")
            onClicked: more.popup(moreButton, 0, height)

            Menu {
                id: more

                MenuItem {
                    text: qsTr("Clear All")
                    symbol: "clear"
                    onTriggered: Prompts.clearAll()
                }
            }
        }
    }

    Shortcut {
        sequence: "Ctrl+N"
        enabled: strip.visible && strip.enabled
        onActivated: strip.add()
    }
    Shortcut {
        sequence: "Ctrl+D"
        enabled: strip.visible && strip.enabled
        onActivated: strip.duplicate()
    }
}

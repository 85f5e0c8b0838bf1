pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Services
import Tindrel.Ui
import Tindrel.Visualize

// The user's own videos over the whole window, in time with the music: a colour for each beat, another video
// every few beats.
Item {
    id: page

    readonly property list<color> colors: [Theme.accentBlue, Theme.zephra, Theme.apricot, Theme.accent,
                                           Theme.accentRed, Theme.accentGreen, Theme.warning]
    property int colorIndex: 0
    property color color: Theme.apricot
    property bool one: true // the first clip is the one that shows
    property int inc: 2 // the clips change when the colour's number is a multiple of this
    property bool showControls: true
    readonly property bool hasClips: DiffusionEngine.videos.count > 0

    function fill() {
        first.videoURL = cadrelle.randomClip();
        second.videoURL = cadrelle.randomClip();
    }
    function swap() {
        const [shown, hidden] = one ? [first, second] : [second, first];
        if (hidden.hasPicture) {
            one = !one;
            shown.videoURL = cadrelle.randomClip();
        } else if (hidden.error !== "" || hidden.videoURL.toString() === "") {
            hidden.videoURL = cadrelle.randomClip(); // this one will never show
        }
        inc = ({ 2: 8, 8: 4, 4: 2 })[inc];
    }

    onColorIndexChanged: {
        color = colors[colorIndex];
        Presenter.edgeColor = color;
        if (colorIndex % inc === 0)
            swap();
    }
    onHasClipsChanged: if (hasClips) fill()
    Component.onCompleted: if (hasClips) fill()

    OnScreen {
        id: screen
        item: page
    }
    CadrelleEngine {
        id: cadrelle
        listening: screen.isSeen
        onBeat: page.colorIndex = (page.colorIndex + 1) % page.colors.length
    }

    Item {
        id: picture

        readonly property bool blends: GraphicsInfo.api !== GraphicsInfo.Software

        anchors.fill: parent
        layer.enabled: blends
        layer.effect: ColorBlend { color: page.color }

        Rectangle {
            anchors.fill: parent
            color: page.color
        }
        Clip {
            id: first
            anchors.fill: parent
            shown: page.one
        }
        Clip {
            id: second
            anchors.fill: parent
            shown: !page.one
        }
        Rectangle {
            anchors.fill: parent
            visible: !picture.blends
            color: Qt.alpha(page.color, 0.42)
        }
    }

    TapHandler {
        onTapped: page.colorIndex = (page.colorIndex + 1) % page.colors.length
    }
    DragHandler {
        target: null
        dragThreshold: 10
        onActiveChanged: if (!active) page.showControls = !page.showControls
    }
    Shortcut {
        sequences: ["Ctrl+Return", "Ctrl+Enter"]
        onActivated: page.showControls = !page.showControls
    }

    component Ground: Panel {
        default property alias content: column.data

        width: column.width + 2 * Theme.largeRadius
        height: column.height + 2 * Theme.largeRadius

        Column {
            id: column
            anchors.centerIn: parent
            spacing: Theme.spacing
        }
    }

    Ground {
        anchors.centerIn: parent
        visible: !page.hasClips && DiffusionEngine.videos.loaded

        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            text: qsTr("No Videos")
            type: Type.Title2
            design: Type.Monospaced
            weight: Font.Light
        }
        Label {
            text: qsTr("First, generate some videos, then come back here.")
            design: Type.Monospaced
            weight: Font.Light
        }
    }

    AnimatedVisibility {
        x: Math.min(102, page.width * 0.08)
        anchors.verticalCenter: parent.verticalCenter
        shown: page.hasClips && page.showControls

        Ground {
            Accessible.role: Accessible.Grouping
            Accessible.name: "Cadrelle"

            Logo { height: 18 }
            Label {
                text: "Cadrelle"
                type: Type.Title
                design: Type.Serif
                weight: Font.Light
            }
            Label {
                text: cadrelle.bpm.toFixed(2)
                font: Qt.font({ family: Type.font(Type.Body, Type.Monospaced).family, pixelSize: 68, bold: true })
            }
            Label {
                text: qsTr("beats per minute") + "\n" + page.inc + " - " + page.colorIndex
                color: Theme.secondary
            }
            Label {
                visible: text !== ""
                width: Math.min(implicitWidth, 300)
                text: cadrelle.problem
                color: Theme.red
                wrapMode: Text.Wrap
            }
        }
    }
}

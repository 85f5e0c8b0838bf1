import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

// Play, place and sound of a `PlayerView`.
Panel {
    id: controls

    required property var player // the PlayerView

    function clock(seconds: real): string {
        const whole = Math.floor(seconds);
        return Math.floor(whole / 60) + ":" + String(whole % 60).padStart(2, "0");
    }

    // A click leaves the keys to the video: the space bar goes on pausing it.
    component ControlButton: Button {
        look: Button.Lowkey
        color: Theme.primary
    }

    implicitHeight: row.implicitHeight + Theme.spacing
    radius: Theme.mediumRadius

    RowLayout {
        id: row
        anchors { fill: parent; leftMargin: Theme.spacing; rightMargin: Theme.padding }
        spacing: Theme.spacing

        ControlButton {
            symbol: controls.player.isPlaying ? "pause.fill" : "play.fill"
            Accessible.name: controls.player.isPlaying ? qsTr("Pause") : qsTr("Play")
            onClicked: controls.player.isPlaying = !controls.player.isPlaying
        }
        Label {
            visible: controls.width > 260
            text: controls.clock(controls.player.lastPlayInSeconds)
            type: Type.Caption
            design: Type.Monospaced
        }
        Slider {
            Layout.fillWidth: true
            to: Math.max(controls.player.durationInSeconds, 0.001)
            value: controls.player.lastPlayInSeconds
            fills: true
            Accessible.name: qsTr("Position")
            onMoved: controls.player.seek(value)
        }
        Label {
            visible: controls.width > 260
            text: controls.clock(controls.player.durationInSeconds)
            type: Type.Caption
            design: Type.Monospaced
            color: Theme.secondary
        }
        ControlButton {
            symbol: controls.player.isMuted ? "speaker.slash.fill" : "speaker.wave.2.fill"
            Accessible.name: controls.player.isMuted ? qsTr("Sound on") : qsTr("Sound off")
            onClicked: controls.player.isMuted = !controls.player.isMuted
        }
        Slider {
            Layout.preferredWidth: 72
            visible: controls.width > 420
            value: controls.player.isMuted ? 0 : controls.player.volume
            fills: true
            Accessible.name: qsTr("Volume")
            onMoved: {
                controls.player.volume = value;
                controls.player.isMuted = value === 0;
            }
        }
        ControlButton {
            visible: controls.player.allowsPictureInPicturePlayback
            symbol: "pip"
            Accessible.name: qsTr("Small window")
            onClicked: controls.player.isInWindow = true
        }
    }
}

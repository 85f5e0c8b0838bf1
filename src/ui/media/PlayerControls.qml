import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

// Play, place and sound of a `PlayerView`.
Panel {
    id: controls

    required property var view // the PlayerView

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
            symbol: controls.view.isPlaying ? "pause.fill" : "play.fill"
            Accessible.name: controls.view.isPlaying ? qsTr("Pause") : qsTr("Play")
            onClicked: controls.view.isPlaying = !controls.view.isPlaying
        }
        Label {
            visible: controls.width > 260
            text: controls.clock(controls.view.lastPlayInSeconds)
            type: Type.Caption
            design: Type.Monospaced
        }
        Slider {
            Layout.fillWidth: true
            to: Math.max(controls.view.durationInSeconds, 0.001)
            value: controls.view.lastPlayInSeconds
            fills: true
            Accessible.name: qsTr("Position")
            onMoved: controls.view.seek(value)
        }
        Label {
            visible: controls.width > 260
            text: controls.clock(controls.view.durationInSeconds)
            type: Type.Caption
            design: Type.Monospaced
            color: Theme.secondary
        }
        ControlButton {
            symbol: controls.view.isMuted ? "speaker.slash.fill" : "speaker.wave.2.fill"
            Accessible.name: controls.view.isMuted ? qsTr("Sound on") : qsTr("Sound off")
            onClicked: controls.view.isMuted = !controls.view.isMuted
        }
        Slider {
            Layout.preferredWidth: 72
            visible: controls.width > 420
            value: controls.view.isMuted ? 0 : controls.view.volume
            fills: true
            Accessible.name: qsTr("Volume")
            onMoved: {
                controls.view.volume = value;
                controls.view.isMuted = value === 0;
            }
        }
        ControlButton {
            visible: controls.view.allowsPictureInPicturePlayback
            symbol: "pip"
            Accessible.name: qsTr("Small window")
            onClicked: controls.view.isInWindow = true
        }
    }
}

import QtQuick
import Tindrel.Studio
import Tindrel.Ui

// How long a video is, how smoothly it runs, and how long that will take to make.
TileRow {
    SettingControl {
        title: qsTr("Frames")
        symbol: "stopwatch"
        key: "frame_count1"
        min: 0
        max: 720
        whole: true
        least: 1
        defaultValue: 24
    }
    SettingControl {
        title: qsTr("FPS")
        symbol: "speedometer"
        key: "diffusion_fps1"
        min: 16
        max: 30
        whole: true
        least: 1
        defaultValue: 12
    }
    SettingToggle {
        title: qsTr("Control")
        symbol: value ? "cpu.fill" : "cpu"
        key: "enable_control1"
    }
    Column {
        visible: RunForecast.video !== ""
        leftPadding: Theme.spacing

        Label {
            text: qsTr("Predicted Render Time for %1").arg(RunForecast.videoLength)
            type: Type.Caption2
            design: Type.Monospaced
            italic: true
            color: Theme.secondary
        }
        Label {
            text: RunForecast.video
            type: Type.Title3
            design: Type.Monospaced
            color: Theme.accent
        }
    }
}

import QtQuick
import Tindrel.Studio

// How the camera moves from one frame of a video to the next.
TileRow {
    SettingControl {
        title: qsTr("Zoom")
        symbol: "arrow.up.left.and.down.right.and.arrow.up.right.and.down.left"
        key: "keyframe_settings"
        field: "zoom"
        min: 1
        max: 1.02
        defaultValue: 1
        subtractor: 1
        multiplier: 1000
        roundingLevel: 1
    }
    SettingControl {
        title: qsTr("X Offset")
        symbol: "arrow.left.and.right"
        key: "keyframe_settings"
        field: "offset.0"
        min: -128
        max: 128
        defaultValue: 0
    }
    SettingControl {
        title: qsTr("Y Offset")
        symbol: "arrow.up.and.down"
        key: "keyframe_settings"
        field: "offset.1"
        min: -128
        max: 128
        defaultValue: 0
    }
    SettingControl {
        title: qsTr("Rotation")
        symbol: "arrow.triangle.2.circlepath.circle"
        key: "keyframe_settings"
        field: "rotationDegrees"
        min: -128
        max: 128
        defaultValue: 0
        suffix: "˚"
    }
    PaletteToggle {
        title: qsTr("Fractal")
        symbol: "swirl.circle.righthalf.filled"
        onPress: DrosteTool.open()
    }
    SettingControl {
        title: qsTr("Distortion")
        symbol: "bubbles.and.sparkles"
        key: "keyframe_settings"
        field: "bubbleDistortion"
        defaultValue: 0
        roundingLevel: 2
    }
    PaletteControl {
        visible: Prompts.activeIndex >= 0
        title: qsTr("Seed")
        symbol: "drop"
        value: Prompts.seed
        max: 999999
        defaultValue: 0
        onEdited: number => Prompts.seed = number
    }
    SettingToggle {
        visible: value
        title: qsTr("NOT RECOMMENDED\nIncrement Seed")
        symbol: "plus.circle"
        key: "keyframe_settings"
        field: "incrementSeed"
    }
}

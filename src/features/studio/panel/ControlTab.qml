import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Studio
import Tindrel.Ui

// The picture whose lines and colours a run follows, and how closely it does.
RowLayout {
    id: tab

    readonly property bool drawsLines: Conditioning.hasControlImage && !raw.value && !PromptPanel.is360Route

    spacing: Theme.spacing

    TileRow {
        Layout.fillWidth: true
        Layout.fillHeight: true

        SettingControl {
            visible: Conditioning.hasControlImage
            title: qsTr("Edge Strength")
            symbol: "dial.med"
            key: "diffusion_control_strength1"
            roundingLevel: 2
        }
        SettingControl {
            visible: Conditioning.hasControlImage
            title: qsTr("Color Strength")
            symbol: "dial.med"
            key: "diffusion_color_control_strength"
            roundingLevel: 2
        }
        PaletteControl {
            visible: tab.drawsLines
            title: qsTr("Threshold")
            symbol: "dial.med"
            value: threshold.value
            roundingLevel: 2
            onEdited: number => Conditioning.applyThreshold(number)
        }
        PaletteControl {
            visible: tab.drawsLines
            title: qsTr("Contrast")
            symbol: "slider.horizontal.below.square.and.square.filled"
            value: contrast.value
            min: -100
            max: 100
            onEdited: number => Conditioning.applyContrast(number)
        }
        SettingToggle {
            id: raw

            visible: !PromptPanel.is360Route
            title: qsTr("Raw Control")
            symbol: "dot.circle.viewfinder"
            key: "raw_control_input1"
        }
        SettingToggle {
            visible: PromptPanel.is360Route && !PromptPanel.isVideoRoute
            title: qsTr("Sphere Control")
            symbol: "rotate.3d"
            key: "sphere_control"
        }
    }
    InputPreview {
        visible: Conditioning.hasControlImage
        name: qsTr("Control image")
        image: DiffusionEngine.controlImage
        pressable: true
        Layout.fillHeight: true
        onPressed: Conditioning.invertControlImage()
        onRemove: Conditioning.removeControlImage()

        HelpTag {
            text: qsTr("Click to invert its colors")
        }
    }
    StoredValue {
        id: threshold
        key: "dream_edge_threshold"
    }
    StoredValue {
        id: contrast
        key: "dream_edge_contrast"
    }
}

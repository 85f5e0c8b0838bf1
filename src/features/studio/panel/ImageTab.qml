import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Studio
import Tindrel.Ui

// The picture that a run starts from, and how much of it is painted over.
RowLayout {
    spacing: Theme.spacing

    TileRow {
        Layout.fillWidth: true
        Layout.fillHeight: true

        SettingControl {
            id: strength

            title: qsTr("Noise")
            symbol: "circle.lefthalf.filled"
            key: "generation_parameters4"
            field: "imageStrength"
            defaultValue: 0.68
            roundingLevel: 2
        }
    }
    InputPreview {
        visible: Conditioning.hasStartingImage
        name: qsTr("Starting image")
        image: DiffusionEngine.startImage
        noise: strength.value
        Layout.fillHeight: true
        onRemove: Conditioning.removeStartingImage()
    }
}

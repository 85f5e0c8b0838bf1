import QtQuick
import Tindrel.Ui

GallerySection {
    title: "Seldom used"

    Specimen {
        name: "DreamButton"
        DreamButton { text: "Cell"; shape: DreamButton.Cell }
        DreamButton { symbol: "heart.fill"; shape: DreamButton.Circle; Accessible.name: "Like" }
        DreamButton { text: "Coloured"; shape: DreamButton.Colored; foregroundColor: Theme.accentPurple; color: Theme.accentSnow }
        DreamButton { text: "Neutral"; fontStyle: DreamButton.BoldBody }
    }
    Specimen {
        name: "DreamSlider"
        DreamSlider { symbol: "sun"; value: 0.4 }
    }
    Specimen {
        name: "FadeIn"
        Button { text: fading.shown ? "Hide" : "Show"; onClicked: fading.shown = !fading.shown }
        FadeIn {
            id: fading
            duration: 0.3
            Label { text: "Appears"; type: Type.Title3 }
        }
    }
}

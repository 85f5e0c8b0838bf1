import QtQuick
import Tindrel.Ui

GallerySection {
    title: "Seldom used"

    DreamButton { text: "Cell"; shape: DreamButton.Cell }
    DreamButton { symbol: "heart.fill"; shape: DreamButton.Circle; Accessible.name: "Like" }
    DreamButton { text: "Coloured"; shape: DreamButton.Colored; foregroundColor: Theme.accentPurple; color: Theme.accentSnow }
    DreamButton { text: "Neutral" }
    Button { text: "Go on"; ruled: true; trailingSymbol: "arrow.right.circle"; width: 220; look: Button.Lowkey }
    DreamSlider { symbol: "sun"; value: 0.4 }
    FadeIn {
        duration: 0.3
        Label { text: "Appears"; type: Type.Title3 }
    }
    Shimmer {
        width: 200
        height: 60
        Rectangle { anchors.fill: parent; radius: Theme.mediumRadius; color: Theme.lightGray }
    }
    EdgeGlow { width: 120; height: 60; edgeColor: Theme.success }
    FullScreenSpinner { width: 240; height: 150 }
    EditableRow { width: 220; name: "Zoom"; record: ({ value: 4, min: 0, max: 10 }); onEdited: (r) => record = r }
    EditableRow { width: 180; name: "Loop"; record: ({ value: true }); onEdited: (r) => record = r }
    EditableRow { name: "Tint"; record: ({ value: Theme.accentPink }); onEdited: (r) => record = r }
    EditableRow { width: 180; name: "Caption"; record: ({ value: "Snow" }); onEdited: (r) => record = r }
}

pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Ui

GallerySection {
    id: section
    title: "Image functions"
    gap: 20

    SampleEffect { id: effects }

    Repeater {
        model: effects.names()

        Column {
            id: sample

            required property string modelData
            spacing: 6

            ImageView {
                width: 180
                height: 120
                image: effect.image
                SampleEffect {
                    id: effect
                    source: ":/qt-project.org/imports/Tindrel/Ui/gallery/landscape.jpg"
                    name: sample.modelData
                }
            }
            Label { text: sample.modelData; type: Type.Caption; color: Theme.secondary }
        }
    }
}

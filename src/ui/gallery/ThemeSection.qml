pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

ColumnLayout {
    Layout.fillWidth: true
    spacing: 32

    GallerySection {
        title: "Colours"

        Repeater {
            model: ["background", "surface", "backgroundOn", "backgroundOff", "lightGray", "line", "primary",
                "secondary", "tertiary", "hierarchyLow", "accent", "warning", "error", "success", "red", "apricot",
                "accentCream", "accentSand", "accentGreen", "accentDeepGreen", "accentTeal", "accentBlue", "accentSky",
                "accentDeepTeal", "accentOcean", "accentRed", "accentPink", "accentPurple", "accentSnow"]

            Column {
                id: swatch
                required property string modelData
                spacing: 4

                Rectangle {
                    width: 84
                    height: 40
                    radius: Theme.smallRadius
                    color: Theme[swatch.modelData]
                    border.width: 1
                    border.color: Theme.line
                }
                Label { text: swatch.modelData; type: Type.Caption; color: Theme.secondary }
            }
        }
    }

    GallerySection {
        title: "Text"

        Repeater {
            model: [Type.LargeTitle, Type.Title, Type.Title2, Type.Title3, Type.Headline, Type.Body, Type.Callout,
                Type.Subheadline, Type.Footnote, Type.Caption, Type.Caption2]

            Label {
                required property int modelData
                text: "Dreams in colour 123"
                type: modelData
            }
        }
        Repeater {
            model: [Type.Sans, Type.Serif, Type.Monospaced]

            Label {
                required property int modelData
                text: "Dreams in colour 123"
                type: Type.Title3
                design: modelData
            }
        }
    }

    GallerySection {
        title: "Symbols"

        Repeater {
            model: ["magnifyingglass", "chevron.left", "chevron.right", "xmark", "checkmark.circle", "trash",
                "square.and.arrow.up", "photo", "camera", "eyedropper", "pencil.and.outline", "arrow.clockwise",
                "person.crop.circle", "heart.fill", "flag.fill", "cpu", "gear", "globe", "bubbles.and.sparkles",
                "swirl.circle.righthalf.filled", "circle.dotted", "trash.slash", "dreamcatcher", "visualize", "circles",
                "hand.raised.fill", "cafe", "nationalPark"]

            Symbol {
                required property string modelData
                name: modelData
                size: 24
            }
        }
    }
}

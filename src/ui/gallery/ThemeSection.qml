pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

ColumnLayout {
    Layout.fillWidth: true
    spacing: 36

    GallerySection {
        title: "Colours"
        gap: 16

        Repeater {
            model: ["background", "surface", "backgroundOn", "backgroundOff", "lightGray", "line", "primary",
                "secondary", "tertiary", "hierarchyLow", "accent", "warning", "error", "success", "red", "apricot", "zephra",
                "accentCream", "accentSand", "accentGreen", "accentDeepGreen", "accentTeal", "accentBlue", "accentSky",
                "accentDeepTeal", "accentOcean", "accentRed", "accentPink", "accentPurple", "accentSnow"]

            Column {
                id: swatch

                required property string modelData

                width: 96
                spacing: 6

                Rectangle {
                    width: parent.width
                    height: 44
                    radius: Theme.smallRadius
                    color: Theme[swatch.modelData]
                    border.width: 1
                    border.color: Theme.line
                }
                Label {
                    width: parent.width
                    text: swatch.modelData
                    type: Type.Caption
                    color: Theme.secondary
                    elide: Text.ElideRight
                }
            }
        }
    }

    GallerySection {
        title: "Text"

        Repeater {
            model: ["LargeTitle", "Title", "Title2", "Title3", "Headline", "Body", "Callout", "Subheadline",
                "Footnote", "Caption", "Caption2"]

            Specimen {
                id: style

                required property string modelData

                name: modelData
                Label { text: "Dreams in colour 123"; type: Type[style.modelData] }
            }
        }
        Specimen {
            name: "Title3, Serif"
            Label { text: "Dreams in colour 123"; type: Type.Title3; design: Type.Serif }
        }
        Specimen {
            name: "Title3, Monospaced"
            Label { text: "Dreams in colour 123"; type: Type.Title3; design: Type.Monospaced }
        }
        Specimen {
            name: "Title3, Rounded"
            Label { text: "Dreams in colour 123"; type: Type.Title3; design: Type.Rounded }
        }
    }

    GallerySection {
        title: "Symbols"
        gap: 18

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

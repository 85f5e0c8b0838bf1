import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

ColumnLayout {
    id: section

    Layout.fillWidth: true
    spacing: 36

    GallerySection {
        title: "Buttons"

        Specimen {
            name: "Regular"
            Button { text: "Share"; symbol: "square.and.arrow.up" }
            Button { text: "Log Out"; color: Theme.red }
            Button { text: "Not now"; enabled: false }
        }
        Specimen {
            name: "Prominent"
            Button { text: "Publish"; look: Button.Prominent; symbol: "arrow.up" }
            Button { text: "Publish"; look: Button.Prominent; busy: true }
        }
        Specimen {
            name: "Lowkey"
            Button { text: "Show more"; look: Button.Lowkey }
            Button { text: "Go on"; ruled: true; trailingSymbol: "arrow.right.circle"; width: 180; look: Button.Lowkey }
        }
        Specimen {
            name: "Icon"
            Button { look: Button.Icon; symbol: "xmark"; Accessible.name: "Close" }
            Button { look: Button.Icon; symbol: "arrow.clockwise"; color: Theme.accent; Accessible.name: "Again" }
            Button { look: Button.Icon; symbol: "trash"; enabled: false; Accessible.name: "Delete" }
        }
        Specimen {
            name: "Cell"
            Button { text: "A row of a list"; look: Button.Cell; trailingSymbol: "chevron.right" }
        }
        Specimen {
            name: "With values of its own"
            Button {
                text: "Update Profile"
                material: false
                borderWidth: 0
                fill: active ? Theme.backgroundOn : Theme.backgroundOff
                font: Type.font(Type.Body, Type.Sans, Font.DemiBold)
            }
        }
        Specimen {
            name: "With a shadow, and a busy view"
            Button { text: "Save"; look: Button.Prominent; shadowColor: Theme.shadow }
            Button {
                text: "Saving"
                busy: true
                busyView: Label { anchors.centerIn: parent; text: "42 %" }
            }
        }
        Specimen {
            name: "MediaSelectionMenu"
            MediaSelectionMenu { text: "Add pictures" }
        }
        Specimen {
            name: "Haptic, in a game controller"
            Button { text: "Rising"; onClicked: Haptic.playRamp(Haptic.LowHigh) }
            Button { text: "Falling"; onClicked: Haptic.playRamp(Haptic.HighLow) }
        }
        Specimen {
            name: "Menu"
            Button {
                id: more
                look: Button.Icon
                symbol: "ellipsis"
                Accessible.name: "More"
                onClicked: menu.popup(more, 0, height + 4)

                Menu {
                    id: menu
                    MenuItem { text: "Share"; symbol: "square.and.arrow.up" }
                    MenuItem { text: "Use as Starting Image"; symbol: "photo"; enabled: false }
                    MenuDivider {}
                    MenuItem { text: "Delete"; symbol: "trash"; destructive: true }
                }
            }
        }
    }

    GallerySection {
        title: "Fields"

        Specimen {
            name: "TextField"
            TextField { placeholderText: "Plain"; width: 160 }
        }
        Specimen {
            name: "TextField, framed"
            TextField { placeholderText: "Search"; framed: true }
            TextField { text: "A fox in the snow"; framed: true; Accessible.name: "Prompt" }
        }
        Specimen {
            name: "TextArea, framed"
            TextArea { placeholderText: "Tell more"; framed: true; height: 88 }
            TextArea {
                Accessible.name: "Story"
                text: "A fox in the snow, soft light, wide angle, drawn with ink and a little gold. ".repeat(4)
                framed: true
                height: 88
            }
        }
    }

    GallerySection {
        title: "Choices"

        Specimen {
            name: "Slider"
            Slider { value: 0.3; Accessible.name: "Steps" }
            Slider { value: 0.9; Accessible.name: "Guidance" }
            Slider { from: -100; to: 100; value: 20; Accessible.name: "Contrast" }
        }
        Specimen {
            name: "Vertical"
            Slider { orientation: Qt.Vertical; height: 64; value: 0.6; Accessible.name: "Strength" }
        }
        Specimen {
            name: "Toggle"
            Column {
                spacing: 12
                Toggle { width: 160; text: "Sphere Control"; checked: true }
                Toggle { width: 160; text: "Raw Control" }
            }
        }
        Specimen {
            name: "Segments"
            Segments { choices: ["Bars", "Line", "Candles"]; current: 1 }
        }
        Specimen {
            id: records

            property var zoom: ({ value: 4, min: 0, max: 10 })
            property var loop: ({ value: true })
            property var tint: ({ value: Theme.accentPink })
            property var caption: ({ value: "Snow" })

            name: "EditableRow: a number, a switch, a colour, a text"
            EditableRow { width: 200; name: "Zoom"; record: records.zoom; onEdited: changed => records.zoom = changed }
            EditableRow { width: 120; name: "Loop"; record: records.loop; onEdited: changed => records.loop = changed }
            EditableRow { name: "Tint"; record: records.tint; onEdited: changed => records.tint = changed }
            EditableRow {
                width: 120
                name: "Caption"
                record: records.caption
                onEdited: changed => records.caption = changed
            }
        }
    }

    GallerySection {
        title: "Grounds"

        Specimen {
            name: "Panel, over the page"

            Image {
                width: 300
                height: 120
                source: "gallery/landscape.jpg"
                sourceSize.width: 300
                fillMode: Image.PreserveAspectCrop

                Panel {
                    anchors { fill: parent; margins: 20 }
                    Label { anchors.centerIn: parent; text: "Dreams in colour"; type: Type.Title3 }
                }
            }
        }
        Specimen {
            name: "Card"
            Card { width: 160; height: 120 }
        }
        Specimen {
            name: "Card with a Shadow"
            Item {
                width: 160
                height: 120
                Shadow { radius: shaded.radius }
                Card { id: shaded; anchors.fill: parent }
            }
        }
        Specimen {
            name: "Divider"
            Divider { width: 160 }
        }
        Specimen {
            name: "Spinner"
            Spinner {}
        }
    }
}

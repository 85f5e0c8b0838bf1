import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

ColumnLayout {
    Layout.fillWidth: true
    spacing: 32

    GallerySection {
        title: "Buttons"

        Button { text: "Regular"; symbol: "square.and.arrow.up" }
        Button { text: "Prominent"; look: Button.Prominent; symbol: "arrow.up" }
        Button { text: "Busy"; look: Button.Prominent; busy: true }
        Button { text: "Log Out"; color: Theme.red; radius: Theme.mediumRadius }
        Button { text: "Lowkey"; look: Button.Lowkey }
        Button { look: Button.Icon; symbol: "xmark"; Accessible.name: "Close" }
        Button { look: Button.Icon; symbol: "arrow.clockwise"; color: Theme.accent; Accessible.name: "Again" }
        Button { text: "A cell of a list"; look: Button.Cell; trailingSymbol: "chevron.right" }
        Button {
            text: "Update Profile"
            material: false
            borderWidth: 0
            fill: active ? Theme.backgroundOff : Theme.backgroundOn
            font: Type.font(Type.Title3, Type.Sans, Font.Bold)
        }
    }

    GallerySection {
        title: "Fields"

        TextField { placeholderText: "Plain" }
        TextField { placeholderText: "Framed"; framed: true }
        TextField { text: "A fox in the snow"; framed: true; font: Type.font(Type.Title3) }
        TextArea { placeholderText: "Tell more"; framed: true; height: 90 }
        TextArea {
            text: "A fox in the snow, soft light, wide angle, drawn with ink and a little gold. ".repeat(4)
            framed: true
            height: 90
        }
    }

    GallerySection {
        title: "Sliders and switches"

        Slider { value: 0.3 }
        Slider { value: 0.9 }
        Slider { from: -100; to: 100; value: 20 }
        Slider { orientation: Qt.Vertical; implicitHeight: 80; value: 0.6 }
        Toggle { text: "Sphere Control"; checked: true }
        Toggle { text: "Raw Control" }
        Segments { choices: ["Bars", "Line", "Candles"]; current: 1 }
    }

    GallerySection {
        title: "Grounds"

        Panel { width: 200; height: 90 }
        Card { width: 200; height: 90 }
        Divider { width: 200 }
        Spinner {}
    }
}

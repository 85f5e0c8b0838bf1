pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Studio
import Tindrel.Ui

// Names the model that pictures are made with, and lets another one be chosen.
Button {
    id: button

    look: Button.Lowkey
    text: RunForecast.modelName
    trailingSymbol: "chevron.down"
    symbolSize: 10
    horizontalPadding: 0
    font: Type.font(Type.Title3, Type.Sans, Font.Light)
    Accessible.name: qsTr("AI Model")
    Accessible.description: text
    onClicked: menu.popup(button, 0, height)

    StoredValue {
        id: model
        key: "diffusion_model1"
    }

    StoredValue {
        id: openModel
        key: "open_diffusion_model"
    }

    component Model: MenuItem {
        required property string name

        checked: !openModel.value && model.value === name
        onTriggered: {
            openModel.reset();
            model.value = name;
        }
    }

    Menu {
        id: menu

        MenuItem {
            enabled: false
            text: qsTr("MAX (Pro, Max, Ultra Macs)")
        }
        Model {
            name: "strovian_3_0_Max"
            text: "Strovian 3.0 512x512 [Max]"
        }
        Model {
            name: "strovian_3_0_512x768_Max"
            text: "Strovian 3.0 512x768 [Max]"
        }
        Model {
            name: "strovian_3_0_512x1024_Max"
            text: "Strovian 3.0 512x1024 [Max]"
        }
        Model {
            name: "strovian_3_0_1024x512_Max"
            text: "Strovian 3.0 1024x512 [Max]"
        }
        Model {
            name: "strovian_3_0_768x1024_Max"
            text: "Strovian 3.0 768x1024 [Max]"
        }
        Model {
            name: "strovian_3_0_768x512_Max"
            text: "Strovian 3.0 768x512 [Max]"
        }
        MenuDivider {}
        MenuItem {
            enabled: false
            text: qsTr("Neural (Standard Macs)")
        }
        Model {
            name: "strovian_3_0_Neural"
            text: "Strovian 3.0 512x512[Neural]"
        }
        MenuDivider {}
        MenuItem {
            checked: openModel.value === "sdxlTurbo"
            text: "SDXL Turbo"
            onTriggered: openModel.value = "sdxlTurbo"
        }
    }
}

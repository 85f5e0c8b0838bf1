import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Studio
import Tindrel.Ui

// The generator's settings. Each counts from the next run on.
ColumnLayout {
    id: page

    readonly property string title: qsTr("Generator Settings")

    spacing: Theme.padding

    component Heading: RowLayout {
        property alias text: heading.text
        property alias value: value.text

        Label {
            id: heading
            type: Type.Title2
            design: Type.Serif
            weight: Font.Bold
            Layout.fillWidth: true
        }
        Label {
            id: value
            type: Type.Title2
            design: Type.Serif
            weight: Font.Bold
            color: Theme.accent
        }
    }
    component Help: Label {
        weight: Font.Light
        color: Theme.hierarchyLow
        wrapMode: Text.Wrap
        Layout.fillWidth: true
    }
    component Default: Label {
        type: Type.Caption2
        design: Type.Monospaced
        color: Theme.secondary
    }
    component Topic: ColumnLayout {
        spacing: 6
        Layout.fillWidth: true
        Layout.bottomMargin: Theme.spacing
    }
    RowLayout {
        ColumnLayout {
            spacing: 0

            Label {
                text: page.title
                type: Type.Title
                design: Type.Serif
                weight: Font.Bold
                wrapMode: Text.Wrap
                Layout.fillWidth: true
            }
            ModelButton { // where one looks for the size, which goes with the model
                text: qsTr("Pictures of %1 × %2").arg(DiffusionEngine.imageSize.width).arg(DiffusionEngine.imageSize.height)
                Accessible.name: qsTr("Picture Size")
            }
        }
        ColumnLayout {
            visible: RunForecast.image !== ""
            spacing: 1

            Default {
                text: qsTr("Predicted Render Times")
                color: Theme.primary
                Layout.alignment: Qt.AlignRight
            }
            Label {
                text: qsTr("%1 [Image]").arg(RunForecast.image)
                type: Type.Caption
                design: Type.Monospaced
                weight: Font.Bold
                color: Theme.accent
                Layout.alignment: Qt.AlignRight
            }
            Label {
                text: qsTr("%1 per second [Video]").arg(RunForecast.secondOfVideo)
                type: Type.Caption
                design: Type.Monospaced
                weight: Font.Bold
                color: Theme.accent
                Layout.alignment: Qt.AlignRight
            }
        }
    }
    Divider {
        Layout.fillWidth: true
    }

    Topic {
        Heading {
            text: qsTr("Step Count")
            value: steps.value
        }
        Default {
            text: qsTr("Default: 12")
        }
        Help {
            text: qsTr("How many times the diffusion process runs on a noise sample.  Higher values result in better quality images but take longer to generate.")
        }
        Slider {
            from: 1
            to: 8
            stepSize: 1
            snapMode: Slider.SnapAlways
            value: steps.value
            Accessible.name: qsTr("Step Count")
            Layout.fillWidth: true
            onMoved: steps.value = Math.trunc(value)
        }
        StoredValue {
            id: steps
            key: "generation_parameters4"
            field: "stepCount"
        }
    }
    Topic {
        Heading {
            text: qsTr("Guidance Scale")
            value: guidance.value.toFixed(2)
        }
        Default {
            text: qsTr("Default: 4.0")
        }
        Help {
            text: qsTr("The level of creative freedom given to the AI.  Lower values give more creative freedom, but the results are more varied.  Higher values are closer to the prompt, but can appear burnt.")
        }
        Slider {
            from: 0
            to: 11
            value: guidance.value
            Accessible.name: qsTr("Guidance Scale")
            Layout.fillWidth: true
            onMoved: guidance.value = value
        }
        StoredValue {
            id: guidance
            key: "generation_parameters4"
            field: "guidanceScale"
        }
    }
    Topic {
        Heading {
            text: qsTr("Seed")
        }
        Help {
            text: qsTr("Used to generate noise to guide the diffusion process.  Can be random or specific.")
        }
        Help {
            text: qsTr("Generate draws a new one, Redraw keeps it.")
        }
        SettingField {
            key: "generation_parameters4"
            field: "seed"
            most: 4294967295
            placeholderText: qsTr("eg. 424242")
            font: Type.font(Type.Title, Type.Serif, Font.Bold)
            color: Theme.accent
            Accessible.name: qsTr("Seed")
        }
    }
    Topic {
        Heading {
            text: qsTr("Scheduler")
        }
        Help {
            text: qsTr("Use DPM++ as default.")
        }
        Default {
            text: qsTr("In use: %1").arg(RunForecast.scheduler)
        }
    }
    Divider {
        Layout.fillWidth: true
    }
    Topic {
        Default {
            text: qsTr("[Video Only]")
            color: Theme.accent
        }
        Heading {
            text: qsTr("Frames Per Second")
        }
        Help {
            text: qsTr("Lower values are faster to render but appear choppier in video playback.")
        }
        SettingField {
            key: "diffusion_fps1"
            least: 1
            placeholderText: qsTr("eg. 12")
            color: Theme.secondary
            Accessible.name: qsTr("Frames Per Second")
        }
    }
    Divider {
        Layout.fillWidth: true
    }
    Topic {
        Heading {
            text: qsTr("AI Model")
        }
        Help {
            text: qsTr("Devices with 'Pro', 'Max', or 'Ultra' in the name use the Max model.\nAll other devices use the Neural model.")
        }
        ModelButton {}
    }
    Divider {
        Layout.fillWidth: true
    }
    Topic {
        Heading {
            text: qsTr("Reduce Memory")
        }
        Help {
            text: qsTr("Enable this setting on devices with low RAM / memory.")
        }
        Toggle {
            text: qsTr("Reduce Memory")
            checked: reduceMemory.value
            Layout.fillWidth: true
            onToggled: reduceMemory.value = checked
        }
        StoredValue {
            id: reduceMemory
            key: "diffusion_reduce_memory"
        }
    }
}

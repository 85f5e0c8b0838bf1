pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Studio
import Tindrel.Ui

// A picture goes in, and a prompt that describes it comes out.
ColumnLayout {
    id: page

    readonly property string title: qsTr("Image to Text")
    readonly property Loading loading: ImageToText.loading
    readonly property bool picking: !loading.active && !loading.ready && loading.error === ""

    spacing: Theme.padding

    component Action: Button {
        radius: Theme.mediumRadius
        color: Theme.accent
        alignment: Qt.AlignLeft
        font: Type.font(Type.Headline, Type.Sans, Font.Normal)
        symbolSize: 20
        Layout.fillWidth: true
    }

    Label {
        text: page.title
        type: Type.Title
        design: Type.Serif
        weight: Font.Bold
    }
    Divider {
        Layout.fillWidth: true
    }

    RowLayout {
        visible: !page.picking
        spacing: Theme.padding

        ImageView {
            image: ImageToText.image
            crop: true
            Layout.preferredWidth: 102
            Layout.preferredHeight: 102
            Layout.alignment: Qt.AlignTop
            layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software
            layer.effect: Rounded { radius: Theme.mediumRadius }
        }
        Label {
            visible: page.loading.active
            text: qsTr("Inspiration Dispenser")
            type: Type.Title2
            design: Type.Serif
            weight: Font.Bold
            Layout.fillWidth: true
        }
        Spinner {
            visible: page.loading.active
            implicitWidth: 63
            implicitHeight: 63
        }
        Label {
            visible: page.loading.ready
            text: ImageToText.result
            type: Type.LargeTitle
            design: Type.Serif
            color: Theme.accent
            wrapMode: Text.Wrap
            layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software
            layer.effect: ReverseMask { mask: paling }
            Layout.fillWidth: true

            Rectangle {
                id: paling

                anchors.fill: parent
                visible: false
                layer.enabled: true
                gradient: Gradient {
                    orientation: Gradient.Horizontal
                    GradientStop { position: 0; color: "transparent" }
                    GradientStop { position: 1; color: Qt.rgba(0, 0, 0, 0.32) }
                }
            }
        }
        ColumnLayout {
            visible: page.loading.error !== ""

            Label {
                text: qsTr("This picture could not be described.")
                type: Type.Headline
                wrapMode: Text.Wrap
                Layout.fillWidth: true
            }
            Label {
                text: page.loading.error
                color: Theme.secondary
                wrapMode: Text.Wrap
                Accessible.role: Accessible.AlertMessage
                Accessible.name: text
                Layout.fillWidth: true
            }
        }
    }

    Action {
        visible: page.picking
        text: qsTr("Select Image")
        symbol: "folder"
        onClicked: ImageToText.selectImage()
    }
    Action {
        visible: page.loading.ready
        text: qsTr("Use Prompt")
        symbol: "eyedropper"
        onClicked: ImageToText.usePrompt()
    }
    Action {
        visible: !page.picking
        text: qsTr("Start Over")
        symbol: "arrow.clockwise.circle"
        onClicked: ImageToText.startOver()
    }
}

import QtQuick
import Tindrel.Services
import Tindrel.Ui

// One page of an introduction: a picture that fades into its own blur, a text, and the way to the next page.
Item {
    id: page

    property string headline
    property string body
    property url image
    property int design: Type.Sans // of the headline
    required property string nextRoute

    Picture {
        anchors.fill: parent
        source: page.image
        visible: String(source) !== ""
        hasGround: false
        layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software
        layer.effect: VariableBlur { radius: 42; offset: 0.24; interpolation: 0.18 }
    }
    Column {
        anchors.centerIn: parent
        width: Math.min(implicitWidth, parent.width - 2 * Theme.padding)
        spacing: Theme.spacing

        Label {
            width: parent.width
            visible: text !== ""
            text: page.headline
            type: Type.Title
            design: page.design
            wrapMode: Text.Wrap
        }
        Label {
            width: parent.width
            visible: text !== ""
            text: page.body
            wrapMode: Text.Wrap
        }
    }
    Button {
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; margins: Theme.padding }
        look: Button.Prominent
        padding: Theme.padding
        symbol: "chevron.right"
        Accessible.name: qsTr("Next")
        onClicked: Router.open(page.nextRoute)
    }
}

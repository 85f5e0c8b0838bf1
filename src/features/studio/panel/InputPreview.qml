import QtQuick
import Tindrel.Ui

// A square view of a picture that steers the next run, with a button that removes it.
Item {
    id: preview

    property alias image: view.image
    property string name
    property real noise: 0 // how much of it will be painted over
    property bool pressable: false

    signal remove
    signal pressed

    implicitWidth: height
    Accessible.role: Accessible.Graphic
    Accessible.name: name

    Item {
        anchors.fill: parent
        layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software
        layer.effect: Rounded { radius: 18 }

        ImageView {
            id: view
            anchors.fill: parent
            crop: true
        }
        Grain {
            opacity: preview.noise
        }
    }
    TapHandler {
        enabled: preview.pressable
        gesturePolicy: TapHandler.ReleaseWithinBounds
        onTapped: preview.pressed()
    }
    Button {
        anchors { top: parent.top; right: parent.right; margins: 6 }
        look: Button.Icon
        symbol: "xmark"
        symbolSize: 9
        color: Theme.accent
        padding: 7
        Accessible.name: qsTr("Remove %1").arg(preview.name)
        onClicked: preview.remove()
    }
}

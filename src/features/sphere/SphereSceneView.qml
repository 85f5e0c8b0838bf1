import QtQuick
import Tindrel.Sphere
import Tindrel.Ui

// The preview of a picture all around.
Item {
    Label {
        anchors.centerIn: parent
        visible: SphereScene.showsImage
        text: "Implement"
    }
}

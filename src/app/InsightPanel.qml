import QtQuick
import Tindrel.Ui

// A short notice that moves. So far there is one: what comes needs headphones.
Panel {
    width: 200 + 2 * Theme.padding
    height: width
    radius: 39
    Accessible.role: Accessible.AlertMessage
    Accessible.name: qsTr("Headphones required")

    LottieView {
        anchors.centerIn: parent
        width: 200
        height: 200
        name: "headphones-required"
    }
}

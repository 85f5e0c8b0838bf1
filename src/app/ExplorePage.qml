import QtQuick
import Tindrel.Services
import Tindrel.Ui

Item {
    Label {
        anchors.centerIn: parent
        text: Router.path === "explore/spheres" ? qsTr("Use Apple Vision Pro to experience Spheres") : qsTr("Explore")
        type: Type.LargeTitle
        design: Type.Serif
        color: Theme.secondary
    }
}

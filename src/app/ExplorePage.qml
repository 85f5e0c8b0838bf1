import QtQuick
import Tindrel.Ui

Item {
    Label {
        anchors.centerIn: parent
        text: qsTr("Explore")
        type: Type.LargeTitle
        design: Type.Serif
        color: Theme.secondary
    }
}

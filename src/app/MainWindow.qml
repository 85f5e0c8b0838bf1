import QtQuick
import Tindrel.Ui

Window {
    width: 1280
    height: 800
    minimumWidth: 900
    minimumHeight: 600
    visible: true
    title: "Tindrel"
    color: Theme.background

    Label {
        anchors.centerIn: parent
        text: "Explore"
    }
}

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

    Text {
        anchors.centerIn: parent
        text: "Explore"
        color: Theme.foreground
        textFormat: Text.PlainText
    }
}

import QtQuick
import Tindrel.Ui

// Stands where somebody's picture, names and publications will be.
Column {
    id: skeleton

    spacing: Theme.padding

    Row {
        spacing: Theme.padding

        Rectangle {
            width: 102
            height: 102
            radius: 51
            color: Theme.backgroundOff
        }
        Column {
            anchors.verticalCenter: parent.verticalCenter
            spacing: Theme.spacing

            Repeater {
                model: [120, 220]

                Rectangle {
                    required property int modelData

                    width: modelData
                    height: 20
                    radius: 10
                    color: Theme.backgroundOff
                }
            }
        }
    }
    SkeletonTiles {
        width: parent.width
        height: skeleton.height - y
        tileWidth: 360
        spacing: Theme.padding
        clip: true
    }
}

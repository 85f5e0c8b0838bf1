import QtQuick
import Tindrel.Ui

// Stands where somebody's picture, names and publications will be.
Column {
    id: skeleton

    spacing: Theme.padding

    Rectangle {
        width: 102
        height: width
        radius: width / 2
        color: Theme.lightGray
    }
    Column {
        bottomPadding: 12
        spacing: Theme.spacing

        Rectangle {
            width: 80
            height: 18
            radius: height / 2
            color: Theme.lightGray
        }
        Rectangle {
            width: 180
            height: 24
            radius: height / 2
            color: Theme.lightGray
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

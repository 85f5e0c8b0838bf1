import QtQuick
import Qt.labs.lottieqt

// A vector animation of this folder, by the name of its file. Load it late: it brings the player's module along.
Item {
    id: view

    property string name
    property alias loops: animation.loops // LottieAnimation.Infinite repeats it for ever

    LottieAnimation {
        id: animation

        anchors.centerIn: parent
        scale: Math.min(view.width / width, view.height / height) // its size is that of the drawing
        source: Qt.resolvedUrl("media/" + view.name + ".json")
        quality: LottieAnimation.HighQuality
        loops: 1
    }
}

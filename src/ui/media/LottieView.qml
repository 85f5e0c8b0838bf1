import QtQuick
import Qt.labs.lottieqt

// A vector animation of this folder, by the name of its file. Load it late: it brings the player's module along.
Item {
    id: view

    property string name
    property int loops: 1 // Animation.Infinite repeats it for ever
    property bool autoReverses // each time forwards, then backwards

    // Qt's player draws a few frames ahead and sticks for ever when others are wanted, as after a turn. So it is led to
    // each frame, and before each way to the far end, which drops what was drawn ahead.
    LottieAnimation {
        id: player

        readonly property int lastFrame: endFrame - 1
        readonly property int duration: 1000 * (endFrame - startFrame) / frameRate
        property int frame

        function turn(forwards: bool) {
            direction = forwards ? LottieAnimation.Forward : LottieAnimation.Reverse;
            gotoAndStop(forwards ? endFrame : startFrame);
            gotoAndStop(forwards ? startFrame : lastFrame);
        }

        anchors.centerIn: parent
        scale: Math.min(view.width / width, view.height / height) // its size is that of the drawing
        source: Qt.resolvedUrl("media/" + view.name + ".json")
        quality: LottieAnimation.HighQuality
        autoPlay: false
        onFrameChanged: gotoAndStop(frame)
    }

    SequentialAnimation {
        running: player.status === LottieAnimation.Ready
        loops: view.loops

        ScriptAction { script: player.turn(true) }
        NumberAnimation {
            target: player
            property: "frame"
            from: player.startFrame
            to: player.lastFrame
            duration: player.duration
        }
        ScriptAction { script: if (view.autoReverses) player.turn(false) }
        NumberAnimation {
            target: player
            property: "frame"
            to: view.autoReverses ? player.startFrame : player.lastFrame
            duration: view.autoReverses ? player.duration : 0
        }
    }
}

import QtQuick
import Tindrel.Services
import Tindrel.Sketch

// Hands the drawing to whoever asked for one. The whole pad is in sight, also in a small window.
Item {
    readonly property string title: qsTr("Sketch")

    DreamCanvasView {
        width: parent.width
        room: parent.height
        onDrawn: picture => Presenter.studio.answerDrawing(picture)
        onDismissed: Presenter.studio.answerDrawing()
    }
}

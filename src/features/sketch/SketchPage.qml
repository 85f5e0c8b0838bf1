import Tindrel.Services
import Tindrel.Sketch

// Hands the drawing to whoever asked for one.
DreamCanvasView {
    onDrawn: picture => Presenter.answerDrawing(picture)
    onDismissed: Presenter.answerDrawing()
}

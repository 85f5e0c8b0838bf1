import QtQuick
import Tindrel.Ui

// Blurs the page towards one edge of the window, under a bar.
BlurView {
    enum Direction { BlurTop, BlurBottom }

    property int direction: GradedBlur.BlurTop

    color: Qt.alpha(Theme.background, 0.24)
    fade: direction === GradedBlur.BlurTop ? Qt.vector2d(1, 0) : Qt.vector2d(0, 1)
}

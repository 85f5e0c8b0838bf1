import QtQuick
import Qt5Compat.GraphicalEffects
import Tindrel.Ui

// Paints whatever an item shows with a gradient, by itself with the brand's:
//   layer.enabled: true; layer.effect: GradientForeground {}
LinearGradient {
    property point startPoint: Qt.point(0, 0) // in shares of the item's size
    property point endPoint: Qt.point(1, 1)

    start: Qt.point(startPoint.x * width, startPoint.y * height)
    end: Qt.point(endPoint.x * width, endPoint.y * height)
    gradient: Gradient {
        GradientStop { position: 0; color: Theme.accent }
        GradientStop { position: 1; color: Qt.alpha(Theme.accent, 0.68) }
    }
}

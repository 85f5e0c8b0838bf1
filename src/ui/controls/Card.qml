import QtQuick
import Tindrel.Ui

// A solid ground for things that belong together.
Rectangle {
    radius: Theme.mediumRadius
    color: Theme.surface
    border.width: 1
    border.color: Theme.line
}

import QtQuick
import Tindrel.Ui

// A translucent ground over the page, with what lies in it.
Rectangle {
    radius: Theme.largeRadius
    color: Theme.material
}

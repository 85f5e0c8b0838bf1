import QtQuick
import Tindrel.Ui

// The word mark, to suit light and dark. Give it a height.
Image {
    height: 24
    width: height * implicitWidth / Math.max(1, implicitHeight)
    source: Qt.resolvedUrl(Theme.dark ? "brand/tindrel-dark.svg" : "brand/tindrel-light.svg")
    sourceSize.height: 2 * height
    fillMode: Image.PreserveAspectFit
    opacity: Theme.dark ? 1 : 0.68
    smooth: true
    Accessible.role: Accessible.Graphic
    Accessible.name: "Tindrel"
}

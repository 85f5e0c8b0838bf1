import QtQuick

// The application's icon, where it speaks for itself.
Image {
    property real size: 24

    width: size
    height: size
    source: Qt.resolvedUrl("brand/tindrel.svg")
    sourceSize.width: 2 * size
    sourceSize.height: 2 * size
    smooth: true
}

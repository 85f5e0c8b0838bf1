import QtQuick

// Behind the controls of a panel that lies over the page: what is beneath doesn't react to the pointer there.
//
//   Panel { ClickShield {}  Button { … } }
//
// A TapHandler in there needs `gesturePolicy: TapHandler.ReleaseWithinBounds`, or what is beneath hears its taps, too.
MouseArea {
    anchors.fill: parent
    acceptedButtons: Qt.LeftButton | Qt.RightButton | Qt.MiddleButton // the others step back and forth everywhere
    hoverEnabled: true
}

pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Ui

// Two rows of sprocket holes, above and below, as along a film.
Item {
    id: tape

    property color color: Theme.accent
    readonly property real rectWidth: width / 10

    component Holes: Row {
        id: holes

        Repeater {
            model: 10

            Item {
                width: tape.rectWidth
                height: tape.rectWidth

                Rectangle {
                    anchors.centerIn: parent
                    width: Math.max(4, parent.width - 18)
                    height: width
                    radius: 3
                    color: Qt.alpha(Theme.backgroundOff, 0.68)
                    border.width: 1
                    border.color: tape.color
                }
            }
        }
    }

    Holes {
        anchors.top: parent.top
    }
    Holes {
        anchors.bottom: parent.bottom
    }
}

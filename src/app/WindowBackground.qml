import QtQuick
import Tindrel.Ui

// A calm ground with a little light from above. In projector mode it is black.
Rectangle {
    id: background

    StoredValue {
        id: blackMode
        key: "black_mode"
    }

    color: blackMode.value ? "#000000" : Theme.background

    Rectangle {
        anchors.fill: parent
        visible: Theme.dark && !blackMode.value
        opacity: 0.24
        gradient: Gradient {
            GradientStop { position: 0; color: Theme.backgroundOff }
            GradientStop { position: 1; color: Theme.backgroundOn }
        }
    }
    Grain {
        visible: !blackMode.value
    }
}

import QtQuick
import Tindrel.Profile
import Tindrel.Services
import Tindrel.Ui

// The signed-in user's picture; a press on it chooses another one.
Avatar {
    size: 102
    symbol: "person.crop.circle.fill"
    source: Session.picture

    Button {
        id: change

        readonly property bool lit: active || visualFocus

        anchors.fill: parent
        look: Button.Cell
        radius: width / 2
        fill: lit ? Qt.alpha("black", 0.42) : "transparent"
        color: "white"
        busy: ProfileEditor.pickAvatar.running
        Accessible.name: qsTr("Change picture")
        onClicked: ProfileEditor.pickAvatar.trigger()

        contentItem: Item {
            Symbol {
                anchors.centerIn: parent
                visible: change.lit
                name: "camera"
                size: 24
                color: change.color
            }
        }
    }
}

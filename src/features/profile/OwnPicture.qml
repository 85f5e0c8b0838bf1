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
        anchors.fill: parent
        look: Button.Cell
        radius: width / 2
        busy: ProfileEditor.pickAvatar.running
        Accessible.name: qsTr("Change picture")
        onClicked: ProfileEditor.pickAvatar.trigger()
    }
}

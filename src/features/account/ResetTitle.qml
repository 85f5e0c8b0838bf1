import QtQuick
import Tindrel.Services
import Tindrel.Ui

// The title of a step of the reset leads back to the login form.
Button {
    look: Button.Lowkey
    symbol: "chevron.left"
    symbolSize: 12
    padding: 4
    horizontalPadding: 0
    font: Type.font(Type.Headline, Type.Monospaced, Font.Medium)
    alignment: Qt.AlignLeft
    Accessible.description: qsTr("Back to the login")
    onClicked: Router.open("auth/login")
}

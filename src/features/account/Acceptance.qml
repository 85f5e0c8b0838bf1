import QtQuick
import QtQuick.Layouts
import Tindrel.Account
import Tindrel.Services
import Tindrel.Ui

// Terms and privacy policy, to read and to accept before registering.
ColumnLayout {
    spacing: 12

    Divider {
        Layout.fillWidth: true
    }
    Label {
        text: qsTr("Accept the Terms of Service and Privacy Policy")
        type: Type.Subheadline
        design: Type.Monospaced
        wrapMode: Text.Wrap
        Layout.fillWidth: true
    }
    RowLayout {
        Button {
            text: qsTr("Terms of Service")
            color: Theme.secondary
            material: false
            onClicked: Presenter.showWebsite(Links.terms)
            Layout.fillWidth: true
            Layout.preferredWidth: 1
        }
        Button {
            text: qsTr("Privacy Policy")
            color: Theme.secondary
            material: false
            onClicked: Presenter.showWebsite(Links.privacy)
            Layout.fillWidth: true
            Layout.preferredWidth: 1
        }
    }
    Button {
        text: SignIn.accepted ? qsTr("Accepted") : qsTr("Accept")
        look: SignIn.accepted ? Button.Regular : Button.Prominent
        material: false
        trailingSymbol: SignIn.accepted ? "checkmark.circle" : "circle"
        font: Type.font(Type.Title3)
        Accessible.checkable: true
        Accessible.checked: SignIn.accepted
        onClicked: SignIn.accepted = !SignIn.accepted
        Layout.fillWidth: true
    }
}

import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Settings
import Tindrel.Ui

ColumnLayout {
    id: page

    readonly property string title: qsTr("Settings")

    spacing: Theme.padding

    Item {
        implicitHeight: mark.height
        Layout.topMargin: Theme.spacing
        Layout.leftMargin: Theme.spacing

        Logo {
            id: mark
            height: 20
        }
    }

    SettingsSection {
        title: qsTr("Account")

        SettingsRow {
            text: qsTr("Edit Profile")
            symbol: "pencil.circle"
            onClicked: {
                if (Session.state === Session.SignedIn)
                    Router.open("editProfile");
                Presenter.studio.close();
            }
        }
        SettingsRow {
            text: qsTr("Log Out")
            symbol: "rectangle.righthalf.inset.fill.arrow.right"
            color: Theme.red
            onClicked: {
                Session.signOut();
                Presenter.studio.close(); // also when nobody was signed in
            }
        }
    }
    SettingsSection {
        title: qsTr("AI")

        SettingsRow {
            text: qsTr("Generator Settings")
            symbol: "cpu"
            onClicked: Presenter.studio.open("aiSettings")
        }
        SettingsRow {
            text: ChatKey.openAIKey === "" ? qsTr("Enable Chat Assistant") : qsTr("Assistant Settings")
            symbol: "text.bubble"
            onClicked: Presenter.studio.open("assistantSettings")
        }
        SettingsRow {
            text: qsTr("Clear Cache")
            symbol: "trash"
            color: Theme.red
            onClicked: SettingsActions.clearCache()
        }
        SettingsRow {
            text: qsTr("Remove All Content")
            symbol: "trash.fill"
            color: Theme.red
            onClicked: SettingsActions.removeDocuments()
        }
    }
    SettingsSection {
        title: qsTr("Legal")

        SettingsRow {
            text: qsTr("Terms of Service")
            symbol: "doc.on.clipboard.fill"
            onClicked: Presenter.showWebsite(Links.terms)
        }
        SettingsRow {
            text: qsTr("Privacy Policy")
            symbol: "hand.raised.fill"
            onClicked: Presenter.showWebsite(Links.privacy)
        }
        SettingsRow {
            text: qsTr("AI Safety")
            symbol: "cross.case.fill"
            onClicked: Presenter.showWebsite(Links.aiSafety)
        }
        SettingsRow {
            text: qsTr("Delete Account")
            symbol: "person.crop.circle.badge.xmark"
            color: Theme.red
            onClicked: SettingsActions.deleteAccount()
        }
    }
    Loader {
        active: SettingsActions.debugBuild
        visible: active
        sourceComponent: DeveloperSection {}
        Layout.fillWidth: true
    }
    Credits {
        Layout.fillWidth: true
    }
}

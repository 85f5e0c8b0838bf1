import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Settings
import Tindrel.Ui

// Who is signed in, and the ways to settings and help: shown while there is nothing to choose from.
ColumnLayout {
    id: menu

    readonly property bool compact: Network.app === "marlune" // the way to the settings alone

    function step(forward: bool): void {
        const next = Window.activeFocusItem.nextItemInFocusChain(forward);
        next.forceActiveFocus(forward ? Qt.TabFocusReason : Qt.BacktabFocusReason);
    }

    spacing: Theme.spacing
    Keys.onDownPressed: step(true)
    Keys.onUpPressed: step(false)

    Label {
        visible: CommandPalette.hasNoResults
        text: qsTr("No results")
        color: Theme.secondary
        horizontalAlignment: Text.AlignHCenter
        Layout.fillWidth: true
    }
    RowLayout {
        visible: !menu.compact && Session.state === Session.SignedIn
        spacing: Theme.padding
        Layout.margins: Theme.spacing

        Avatar {
            source: Session.picture
            size: Fibonacci.xxxLarge
        }
        ColumnLayout {
            spacing: 2

            Label {
                text: Session.username || qsTr("Anonymous")
                type: Type.Title2
                elide: Text.ElideRight
                Layout.fillWidth: true
            }
            Label {
                visible: text !== ""
                text: Session.name
                color: Theme.secondary
                elide: Text.ElideRight
                Layout.fillWidth: true
            }
        }
    }
    Button {
        visible: menu.compact
        look: Button.Icon
        symbol: "gear"
        color: Theme.secondary
        Accessible.name: qsTr("Settings")
        onClicked: Presenter.studio.open("settings")
        Layout.alignment: Qt.AlignHCenter
    }
    Divider {
        visible: !menu.compact
        Layout.fillWidth: true
    }
    SettingsRow {
        visible: !menu.compact
        text: qsTr("Assistant")
        symbol: "text.bubble"
        onClicked: {
            Presenter.paletteOpen = false;
            Router.open("chat/assistant");
        }
        Layout.fillWidth: true
    }
    SettingsRow {
        visible: !menu.compact
        text: qsTr("Settings")
        symbol: "gear"
        onClicked: Presenter.studio.open("settings")
        Layout.fillWidth: true
    }
    SettingsRow {
        visible: !menu.compact
        text: qsTr("Help")
        symbol: "questionmark.circle"
        onClicked: {
            Presenter.paletteOpen = false;
            Presenter.showWebsite(Links.help);
        }
        Layout.fillWidth: true
    }
}

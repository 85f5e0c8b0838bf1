import QtQuick
import QtQuick.Layouts
import Tindrel.Account
import Tindrel.Services
import Tindrel.Ui

// A new user chooses the name to be found by.
Item {
    id: sheet

    readonly property string title: qsTr("Let's Set Up Your Username")

    implicitWidth: 420
    implicitHeight: rows.implicitHeight + 2 * Theme.largeRadius

    ColumnLayout {
        id: rows

        anchors.fill: parent
        anchors.margins: Theme.largeRadius
        spacing: Theme.padding

        Label {
            text: sheet.title
            type: Type.Title3
            design: Type.Monospaced
        }
        TextField {
            placeholderText: qsTr("username")
            font: Type.font(Type.Title)
            color: UsernameSetup.isTaken ? Theme.red : Theme.accent
            text: UsernameSetup.username
            inputMethodHints: Qt.ImhNoPredictiveText | Qt.ImhNoAutoUppercase
            onTextEdited: UsernameSetup.username = text
            onAccepted: if (UsernameSetup.canSave) UsernameSetup.save.trigger()
            Component.onCompleted: forceActiveFocus()
            Layout.fillWidth: true
        }
        Label {
            visible: text !== ""
            text: UsernameSetup.isTaken ? qsTr("This username is taken.") : UsernameSetup.save.error
            type: Type.Subheadline
            color: Theme.red
            wrapMode: Text.Wrap
            Layout.fillWidth: true
        }
        TaskButton {
            task: UsernameSetup.save
            look: UsernameSetup.canSave ? Button.Prominent : Button.Regular
            material: false
            enabled: UsernameSetup.canSave && !busy
            trailingSymbol: "arrow.up"
            font: Type.font(Type.Title3)
            padding: 12
            Layout.fillWidth: true
        }
        Button {
            text: qsTr("Log Out")
            look: Button.Lowkey
            color: Theme.secondary
            onClicked: Session.signOut()
            Layout.alignment: Qt.AlignHCenter
        }
    }
}

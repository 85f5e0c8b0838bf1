import QtQuick
import QtQuick.Layouts
import Tindrel.Profile
import Tindrel.Services
import Tindrel.Ui

// Where the signed-in user changes picture, name and username.
Item {
    id: page

    ColumnLayout {
        anchors.fill: parent
        anchors.margins: Theme.padding
        anchors.topMargin: PageMargins.top + Theme.padding
        anchors.bottomMargin: PageMargins.bottom + Theme.padding
        spacing: 0

        Button {
            look: Button.Cell
            radius: 24
            Accessible.name: qsTr("Change picture")
            enabled: !ProfileEditor.pickAvatar.running
            onClicked: ProfileEditor.pickAvatar.trigger()

            contentItem: Item {
                implicitWidth: 102
                implicitHeight: 102

                Symbol {
                    anchors.fill: parent
                    name: "person.crop.circle.fill"
                    size: 102
                    color: Theme.tertiary
                }
                Picture {
                    anchors.fill: parent
                    source: Session.picture
                    radius: 51
                    hasGround: false
                }
                Spinner {
                    anchors.centerIn: parent
                    visible: ProfileEditor.pickAvatar.running
                }
            }
        }

        Label {
            text: qsTr("Name")
            weight: Font.Medium
            color: Theme.secondary
            Layout.topMargin: Theme.padding
        }
        TextField {
            placeholderText: qsTr("name")
            font: Type.font(Type.Title3, Type.Sans, Font.Bold)
            text: ProfileEditor.name
            onTextEdited: ProfileEditor.name = text
            onAccepted: ProfileEditor.submitProfile.trigger()
            Layout.fillWidth: true
            Layout.bottomMargin: Theme.padding
        }

        Label {
            text: qsTr("Username")
            weight: Font.Medium
            color: Theme.secondary
        }
        RowLayout {
            spacing: Theme.spacing
            Layout.bottomMargin: Theme.padding

            TextField {
                placeholderText: qsTr("username")
                font: Type.font(Type.Title3, Type.Sans, Font.Bold)
                color: ProfileEditor.availability === ProfileEditor.Taken ? Theme.accentRed
                       : ProfileEditor.availability === ProfileEditor.Available ? Theme.accentGreen : Theme.primary
                text: ProfileEditor.username
                inputMethodHints: Qt.ImhNoPredictiveText | Qt.ImhNoAutoUppercase
                onTextEdited: ProfileEditor.username = text
                onAccepted: ProfileEditor.submitProfile.trigger()
                Layout.fillWidth: true
            }
            Label {
                visible: ProfileEditor.availability === ProfileEditor.Taken
                text: qsTr("Taken")
                type: Type.Caption
                color: Theme.accentRed
            }
            Spinner {
                visible: ProfileEditor.checking
                implicitWidth: 18
                implicitHeight: 18
            }
        }

        Item { Layout.fillHeight: true }

        Button {
            text: qsTr("Update Profile")
            font: Type.font(Type.Title3, Type.Sans, Font.Bold)
            color: active ? Theme.hierarchyLow : Theme.hierarchyHigh
            fill: active ? Theme.backgroundOff : Theme.backgroundOn
            busy: ProfileEditor.submitProfile.running
            onClicked: ProfileEditor.submitProfile.trigger()
            Layout.alignment: Qt.AlignHCenter
        }
    }
}

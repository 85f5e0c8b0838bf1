import QtQuick
import QtQuick.Layouts
import Tindrel.Profile
import Tindrel.Ui

// Where the signed-in user changes picture, name and username.
Flickable {
    id: page

    topMargin: PageMargins.top + Theme.largeRadius
    bottomMargin: PageMargins.bottom + Theme.padding
    contentHeight: column.height
    boundsBehavior: Flickable.StopAtBounds

    FollowFocus { flickable: page }

    ColumnLayout {
        id: column

        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(480, page.width - 2 * Theme.padding)
        height: Math.max(implicitHeight, page.height - page.topMargin - page.bottomMargin)
        spacing: Theme.spacing

        OwnPicture {}

        Label {
            text: qsTr("Name")
            weight: Font.Medium
            color: Theme.secondary
            Layout.topMargin: Theme.largeRadius
        }
        TextField {
            framed: true
            focus: true
            placeholderText: qsTr("name")
            font: Type.font(Type.Title3, Type.Sans, Font.Bold)
            text: ProfileEditor.name
            onTextEdited: ProfileEditor.name = text
            onAccepted: ProfileEditor.submitProfile.trigger()
            Layout.fillWidth: true
        }

        Label {
            text: qsTr("Username")
            weight: Font.Medium
            color: Theme.secondary
            Layout.topMargin: Theme.padding
        }
        RowLayout {
            spacing: Theme.spacing

            TextField {
                framed: true
                placeholderText: qsTr("username")
                font: Type.font(Type.Title3, Type.Sans, Font.Bold)
                color: ProfileEditor.usernameTaken ? Theme.error
                       : ProfileEditor.usernameFree ? Theme.success : Theme.primary
                text: ProfileEditor.username
                inputMethodHints: Qt.ImhNoPredictiveText | Qt.ImhNoAutoUppercase
                onTextEdited: ProfileEditor.username = text
                onAccepted: ProfileEditor.submitProfile.trigger()
                Layout.fillWidth: true
            }
            Label {
                visible: ProfileEditor.usernameTaken
                text: qsTr("Taken")
                type: Type.Caption
                color: Theme.error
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

import QtQuick
import QtQuick.Layouts
import Tindrel.Profile
import Tindrel.Services
import Tindrel.Ui

// Picture, names and web site, how much is published, and what can be done about somebody else.
ColumnLayout {
    spacing: Theme.padding

    Item { // a layout would keep the place of what goes while its own width changes
        implicitHeight: 102
        Layout.fillWidth: true

        OwnPicture {
            visible: Profile.isOwn
        }
        Avatar {
            visible: !Profile.isOwn
            size: 102
            symbol: "person.crop.circle.fill"
            source: Profile.picture
        }
        Row {
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            spacing: Theme.padding

            Count {
                value: Profile.imageCount
                name: qsTr("Images")
            }
            Count {
                value: Profile.videoCount
                name: qsTr("Videos")
            }
            Button {
                anchors.verticalCenter: parent.verticalCenter
                visible: !Profile.isOwn
                look: Button.Lowkey
                symbol: "ellipsis"
                color: Theme.hierarchyLow
                horizontalPadding: 9
                busy: Profile.block.running && !Presenter.questionWaits
                Accessible.name: qsTr("Actions")
                onClicked: menu.popup(this, width - menu.width, height)

                Menu {
                    id: menu

                    MenuItem {
                        text: qsTr("Block")
                        symbol: "hand.raised.fill"
                        destructive: true
                        enabled: !Profile.isBlocked
                        onTriggered: Profile.block.trigger()
                    }
                    MenuItem {
                        text: qsTr("Report")
                        symbol: "flag.fill"
                        destructive: true
                        onTriggered: Profile.report()
                    }
                }
            }
        }
    }
    ColumnLayout {
        spacing: 0

        Label {
            text: Profile.username
            type: Type.Title3
            design: Type.Serif
            weight: Font.Light
            color: Qt.alpha(Theme.primary, 0.76)
            elide: Text.ElideRight
            Layout.fillWidth: true
        }
        Label {
            text: Profile.name
            type: Type.Title
            design: Type.Serif
            weight: Font.Light
            elide: Text.ElideRight
            Layout.fillWidth: true
        }
        Button {
            visible: text !== ""
            look: Button.Lowkey
            symbol: "globe"
            horizontalPadding: 0
            text: Profile.website
            onClicked: Profile.openWebsite()
            Layout.fillWidth: true
            Layout.maximumWidth: implicitWidth
        }
    }

    component Count: Column {
        id: count

        property real value
        property alias name: label.text

        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            text: count.value
            type: Type.Title
            design: Type.Serif
            weight: Font.Light
            color: Qt.alpha(Theme.primary, 0.76)
        }
        Label {
            id: label

            anchors.horizontalCenter: parent.horizontalCenter
            type: Type.Caption2
            color: Theme.secondary
        }
    }
}

import QtQuick
import QtQuick.Layouts
import Tindrel.Account
import Tindrel.Services
import Tindrel.Ui

// Terms or privacy policy: the document, and below it the ways to accept or decline.
Item {
    id: sheet

    readonly property string title: Compliance.title

    implicitWidth: 640
    implicitHeight: 720

    PdfView {
        anchors { left: parent.left; right: parent.right; top: parent.top; bottom: panel.top }
        url: Compliance.pdf
        onLinkActivated: link => Presenter.showWebsite(link)
    }
    ColumnLayout {
        anchors.centerIn: parent
        visible: !Compliance.loaded
        spacing: Theme.padding

        Spinner {
            visible: Compliance.load.running
            Layout.alignment: Qt.AlignHCenter
        }
        Label {
            visible: text !== ""
            text: Compliance.load.error
            color: Theme.secondary
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            Layout.maximumWidth: sheet.width - 2 * Theme.largeRadius
        }
        TaskButton {
            visible: Compliance.load.error !== ""
            task: Compliance.load
            material: false
            symbol: "arrow.clockwise"
            Layout.alignment: Qt.AlignHCenter
        }
    }

    Rectangle {
        id: panel

        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        height: rows.implicitHeight + 2 * Theme.padding
        color: Theme.surface

        Divider {
            width: parent.width
            height: 1
        }
        ColumnLayout {
            id: rows

            anchors.fill: parent
            anchors.margins: Theme.padding
            spacing: Theme.padding

            RowLayout {
                ColumnLayout {
                    spacing: 2

                    Label {
                        text: Compliance.title
                        type: Type.Title3
                    }
                    Label {
                        visible: Compliance.loaded
                        text: qsTr("Effective %1").arg(Compliance.effectiveDate)
                        color: Theme.tertiary
                    }
                }
                Item {
                    Layout.fillWidth: true
                }
                Button {
                    visible: Compliance.loaded
                    look: Button.Lowkey
                    color: Theme.secondary
                    symbol: "globe"
                    text: qsTr("View web version")
                    onClicked: Presenter.showWebsite(Compliance.page)
                }
            }
            Label {
                visible: text !== ""
                text: Compliance.accept.error
                color: Theme.red
                wrapMode: Text.Wrap
                Layout.fillWidth: true
            }
            RowLayout {
                spacing: Theme.spacing

                Button {
                    text: Compliance.loaded ? qsTr("Decline %1").arg(Compliance.title) : qsTr("Log Out")
                    color: Theme.secondary
                    material: false
                    padding: 12
                    onClicked: Session.signOut()
                    Layout.fillWidth: true
                    Layout.preferredWidth: 1
                }
                TaskButton {
                    visible: Compliance.loaded
                    enabled: Compliance.loaded
                    focus: true
                    task: Compliance.accept
                    text: qsTr("Accept %1").arg(Compliance.title)
                    look: Button.Prominent
                    padding: 12
                    Layout.fillWidth: true
                    Layout.preferredWidth: 1
                }
            }
        }
    }
}

pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Moderation
import Tindrel.Services
import Tindrel.Ui

// Asks for the reason of a report, and then for whatever else should be known.
Flickable {
    id: sheet

    readonly property string title: qsTr("Report")
    readonly property real largestHeight: implicitHeight + (more.visible ? 0 : 3 * rows.spacing + hint.implicitHeight
                                                            + more.Layout.preferredHeight + send.implicitHeight)

    implicitWidth: 460
    implicitHeight: rows.implicitHeight + 2 * Theme.largeRadius
    contentHeight: implicitHeight
    boundsBehavior: Flickable.StopAtBounds

    FollowFocus { flickable: sheet }

    ColumnLayout {
        id: rows

        x: Theme.largeRadius
        y: Theme.largeRadius
        width: sheet.width - 2 * x
        spacing: Theme.padding

        RowLayout {
            spacing: Theme.spacing

            Symbol {
                name: "flag"
                size: 20
                color: Theme.tertiary
            }
            Label {
                text: sheet.title
                type: Type.LargeTitle
                color: Theme.tertiary
                Layout.fillWidth: true
            }
            Button {
                look: Button.Lowkey
                symbol: "xmark.circle"
                color: Theme.hierarchyLow
                Accessible.name: qsTr("Close")
                onClicked: Presenter.closeSheet()
            }
        }
        Label {
            visible: text !== ""
            text: ReportForm.title
            type: Type.Headline
            elide: Text.ElideRight
            Layout.fillWidth: true
        }
        Label {
            text: qsTr("Please select a reason.")
            color: Theme.tertiary
        }
        Flow {
            spacing: Theme.spacing
            Layout.fillWidth: true

            Repeater {
                model: ReportForm.categories

                Button {
                    required property string modelData
                    required property int index
                    readonly property bool selected: index === ReportForm.category

                    text: modelData
                    focus: index === 0
                    material: false
                    borderColor: selected ? Theme.accent : active ? Theme.secondary : Theme.line
                    color: selected ? Theme.accent : Theme.hierarchyMedium
                    Accessible.selected: selected
                    onClicked: {
                        ReportForm.category = index;
                        more.forceActiveFocus();
                    }
                }
            }
        }
        Label {
            id: hint

            visible: more.visible
            text: qsTr("Please share any additional information.")
            color: Theme.tertiary
        }
        TextArea {
            id: more

            visible: ReportForm.category >= 0
            text: ReportForm.additionalInformation
            Accessible.name: qsTr("Additional information")
            framed: true
            onEdited: ReportForm.additionalInformation = text
            Layout.fillWidth: true
            Layout.preferredHeight: 180
        }
        Button {
            id: send

            visible: more.visible
            text: qsTr("Report")
            look: Button.Prominent
            padding: 12
            onClicked: ReportForm.send()
            Layout.fillWidth: true
        }
    }
}

import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Ui

// One long-running job. Its properties are the roles of a job board's entry.
Panel {
    id: card

    required property string title
    required property int state // a JobStatus.State
    property real fraction
    property string text // of an error
    property bool canCancel

    signal cancelled
    signal dismissed // of an error that has been seen

    readonly property bool failed: state === JobStatus.Error
    readonly property bool measured: state === JobStatus.InProgress
    readonly property bool running: measured || state === JobStatus.InProgressIndefinite

    implicitWidth: 368
    implicitHeight: row.implicitHeight + 24
    border.width: 1
    border.color: Theme.accent

    ClickShield {}
    RowLayout {
        id: row
        anchors.fill: parent
        anchors.margins: 12
        anchors.leftMargin: Theme.padding
        spacing: 12

        ColumnLayout {
            spacing: 4

            Label {
                visible: text !== ""
                text: card.title
                type: card.measured || card.failed ? Type.Headline : Type.Title3
                weight: Font.Normal
                color: card.measured || card.failed ? Theme.tertiary : Theme.primary
                elide: Text.ElideRight
                Layout.fillWidth: true
            }
            Label {
                visible: card.measured
                text: Math.round(100 * card.fraction) + "%"
                type: Type.Title
                design: Type.Monospaced
                weight: Font.Bold
            }
            IndicatorBar {
                visible: card.measured
                progress: card.fraction
                Layout.fillWidth: true
            }
            Label {
                id: reason

                visible: card.failed
                text: card.text
                wrapMode: Text.Wrap
                maximumLineCount: 4 // no higher than the tabs that it stands beside
                elide: Text.ElideRight
                Layout.fillWidth: true

                HelpTag { text: reason.truncated ? card.text : "" }
            }
        }
        Spinner {
            visible: card.running
        }
        Button {
            visible: card.failed || card.running && card.canCancel
            look: Button.Icon
            material: false
            borderWidth: 0
            color: Theme.secondary
            symbol: card.failed ? "arrow.counterclockwise.circle" : "xmark"
            Accessible.name: card.failed ? qsTr("Dismiss") : qsTr("Cancel")
            onClicked: card.failed ? card.dismissed() : card.cancelled()
        }
    }
}

pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Ui

// The files on their way up, one row each. While there are any, it lies over the page, which takes no input.
Panel {
    id: panel

    required property JobBoard jobs

    implicitWidth: 336 + 2 * Theme.padding
    implicitHeight: rows.implicitHeight + 2 * Theme.padding
    radius: Theme.mediumRadius
    border.width: 1
    border.color: Theme.line

    ColumnLayout {
        id: rows
        anchors.fill: parent
        anchors.margins: Theme.padding
        spacing: Theme.padding

        Repeater {
            model: panel.jobs

            ColumnLayout {
                id: row

                required property var jobId
                required property string title
                required property real fraction
                required property bool isUpload

                visible: isUpload
                spacing: Theme.spacing

                RowLayout {
                    spacing: Theme.spacing

                    Label {
                        text: row.title
                        type: Type.Title3
                        weight: Font.Light
                        color: Theme.secondary
                        elide: Text.ElideRight
                        Layout.fillWidth: true
                    }
                    Label {
                        text: Math.round(100 * row.fraction) + "%"
                        type: Type.Title
                        design: Type.Monospaced
                        weight: Font.Normal
                    }
                    Button {
                        look: Button.Lowkey
                        padding: 4
                        horizontalPadding: 4
                        symbol: "xmark"
                        color: Theme.secondary
                        Accessible.name: qsTr("Cancel %1").arg(row.title)
                        onClicked: panel.jobs.cancel(row.jobId)
                    }
                }
                IndicatorBar {
                    implicitHeight: 6
                    progress: row.fraction
                    Layout.fillWidth: true
                }
            }
        }
    }
}

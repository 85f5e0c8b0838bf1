import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

// A titled ground with specimens, which wrap.
ColumnLayout {
    id: section

    property string title
    property alias gap: flow.spacing
    default property alias items: flow.data

    Layout.fillWidth: true
    spacing: 12

    Label {
        text: section.title
        type: Type.Title3
        weight: Font.DemiBold
        Layout.leftMargin: 4
    }
    Card {
        implicitHeight: flow.implicitHeight + 2 * Theme.largeRadius
        Layout.fillWidth: true

        Flow {
            id: flow
            x: Theme.largeRadius
            y: Theme.largeRadius
            width: parent.width - 2 * Theme.largeRadius
            spacing: 28
        }
    }
}

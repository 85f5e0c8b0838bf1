import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

// A titled row of things that wraps.
ColumnLayout {
    id: section

    property string title
    default property alias items: flow.data

    Layout.fillWidth: true
    spacing: 12

    Label { text: section.title; type: Type.Title3; weight: Font.DemiBold }
    Flow {
        id: flow
        Layout.fillWidth: true
        spacing: 16
    }
}

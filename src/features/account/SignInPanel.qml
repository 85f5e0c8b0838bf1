import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

// The ground of one step, with its rows below each other.
FocusScope {
    default property alias rows: column.data

    implicitHeight: column.implicitHeight + 2 * Theme.largeRadius

    Panel {
        anchors.fill: parent
        border.width: 1
        border.color: Theme.line
    }
    ColumnLayout {
        id: column

        anchors.fill: parent
        anchors.margins: Theme.largeRadius
        spacing: 18
    }
}

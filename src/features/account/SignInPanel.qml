import QtQuick
import QtQuick.Layouts
import Tindrel.Account
import Tindrel.Ui

// The ground of one step, with its rows below each other and, at the end, what went wrong.
FocusScope {
    default property alias rows: rows.data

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

        ColumnLayout {
            id: rows

            spacing: 18
        }
        SignInMessage {
            Layout.fillWidth: true
        }
    }
}

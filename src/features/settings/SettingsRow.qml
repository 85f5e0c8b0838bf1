import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

Button {
    alignment: Qt.AlignLeft
    radius: Theme.mediumRadius
    Layout.fillWidth: true
    Layout.preferredWidth: 1
}

import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

Button {
    alignment: Qt.AlignLeft
    material: false // it lies on a ground of its own
    radius: Theme.mediumRadius
    padding: 11
    borderColor: active ? color : Theme.line
    Layout.fillWidth: true
    Layout.preferredWidth: 1
}

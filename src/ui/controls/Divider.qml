import QtQuick
import Tindrel.Ui

Rectangle {
    implicitWidth: 120
    implicitHeight: 2
    radius: 1
    color: Theme.line
}

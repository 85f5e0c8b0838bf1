import QtQuick
import Tindrel.Ui

// The logo of a listed company.
Picture {
    implicitWidth: 40
    implicitHeight: 40
    radius: width / 2
    Accessible.name: qsTr("Logo")
}

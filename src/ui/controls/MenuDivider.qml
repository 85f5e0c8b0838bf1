import QtQuick
import QtQuick.Templates as T
import Tindrel.Ui

T.MenuSeparator {
    implicitHeight: visible ? 11 : 0
    implicitWidth: 40
    padding: 5
    contentItem: Divider { implicitHeight: 1 }
}

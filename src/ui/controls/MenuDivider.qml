import QtQuick
import QtQuick.Templates as T
import Tindrel.Ui

T.MenuSeparator {
    implicitHeight: 11
    implicitWidth: 40
    padding: 5
    contentItem: Divider { implicitHeight: 1 }
}

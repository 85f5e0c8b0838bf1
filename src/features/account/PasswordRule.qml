import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

// What a new password still lacks.
Label {
    text: qsTr("Password must be 8 or more characters")
    type: Type.Subheadline
    design: Type.Monospaced
    color: Theme.error
    wrapMode: Text.Wrap
    Layout.fillWidth: true
}

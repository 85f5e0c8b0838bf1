import QtQuick
import Tindrel.Services
import Tindrel.Ui

UploadPanel {
    readonly property string title: qsTr("Uploads")

    jobs: JobBoard
}

import QtQuick
import Tindrel.Services
import Tindrel.Ui

UploadPanel {
    jobs: JobBoard
}

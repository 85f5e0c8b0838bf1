import QtQuick
import Tindrel.Services
import Tindrel.Ui

PlayerView {
    focus: true
    videoURL: Presenter.overlay.url
}

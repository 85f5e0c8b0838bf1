import QtQuick
import Tindrel.Services
import Tindrel.Ui

PlayerView {
    videoURL: Presenter.overlay.url
}

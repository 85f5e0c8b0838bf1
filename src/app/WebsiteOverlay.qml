import QtQuick
import Tindrel.Services
import Tindrel.Ui

WebView {
    url: Presenter.overlay.url
    onClosed: Presenter.closeOverlay()
}

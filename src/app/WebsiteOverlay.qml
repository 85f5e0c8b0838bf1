import QtQuick
import Tindrel.Services
import Tindrel.Ui

WebView {
    url: Presenter.overlay.url
    onClosed: Presenter.dismissOverlay() // back to what it was opened over
}

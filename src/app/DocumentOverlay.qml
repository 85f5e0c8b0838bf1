import QtQuick
import Tindrel.Services
import Tindrel.Ui

PdfView {
    url: Presenter.overlay.url
    image: Presenter.overlay.image
    continuous: Presenter.overlay.mode === Overlay.Pdf
    onLinkActivated: link => {
        Presenter.closeOverlay();
        WebPages.open(link);
    }
}

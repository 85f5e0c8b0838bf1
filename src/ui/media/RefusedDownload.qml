// qmllint skip
import QtQuick
import QtWebEngine
import Tindrel.Ui

// Tells that the page wanted to store a file. One that tries without end changes this line, and nothing else.
PageNotice {
    id: notice

    required property WebEngineView page
    property url wanted // where the page went last, or tried to
    property string file

    // Asking a download for its page ends the application when that page has just been closed. So a page knows its
    // files by their addresses: where it went, or on its own site, to which links that only store are bound.
    function isOwn(address: string): bool {
        const site = String(page.url).replace(/^(\w+:\/\/[^/]*).*/, "$1");
        return address === String(wanted) || address.replace(/^blob:/, "").startsWith(site + "/")
            || address.startsWith("data:") && page.visible;
    }

    visible: file !== ""
    text: qsTr("Not downloaded. The browser keeps no files: %1").arg(file)
    onClosed: file = ""

    Connections {
        target: notice.page.profile
        function onDownloadRequested(download) { // which ends unless it is accepted
            if (notice.isOwn(String(download.url)))
                notice.file = download.downloadFileName;
        }
    }
    Connections {
        target: notice.page
        function onNavigationRequested(request) {
            notice.wanted = request.url;
        }
        function onLoadingChanged(request) {
            if (request.status === WebEngineView.LoadStartedStatus)
                notice.file = "";
        }
    }
}

// qmllint skip
import QtQuick
import QtWebEngine
import Tindrel.Ui

// The page of a `WebView`. Goes to web addresses only, and opens new windows in place.
WebEngineView {
    id: content

    property url address

    onAddressChanged: url = address
    onNavigationRequested: request => {
        if (!/^(https?|about|data|blob):/.test(request.url))
            request.reject();
    }
    onNewWindowRequested: request => request.openIn(content)

    backgroundColor: "white" // what pages count on, also in the dark
    layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software
    layer.effect: Rounded { radius: Theme.largeRadius }
}

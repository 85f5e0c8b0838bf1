// qmllint skip
import QtQuick
import QtWebEngine
import Tindrel.Ui

// A web page. It goes to web addresses only, has no way into the application, and gets no camera, microphone, place or
// notification.
WebEngineView {
    id: content

    property url address
    property var openWindow: request => request.openIn(content) // where a page asks for a new window
    property alias patience: call.patience // in milliseconds, with a server that doesn't answer
    property bool glass: false // see-through: the page takes the colours of what lies behind it
    readonly property string glassColors: "glass(" + Theme.dark + ")"

    function useGlass() {
        const style = WebEngine.script();
        style.name = "glass";
        style.sourceUrl = Qt.resolvedUrl("glass.js");
        const start = WebEngine.script();
        start.name = "glass colors";
        start.sourceCode = glassColors;
        for (const script of [style, start]) {
            script.injectionPoint = WebEngineScript.DocumentCreation;
            script.worldId = WebEngineScript.UserWorld; // which the page can't reach
            script.runsOnSubFrames = true;
        }
        userScripts.collection = glass ? [style, start] : [];
    }

    onAddressChanged: url = address

    property bool ready: false // for scripts
    onGlassChanged: if (ready) useGlass()
    onGlassColorsChanged: {
        if (!ready || !glass)
            return;
        useGlass();
        runJavaScript(glassColors, WebEngineScript.UserWorld);
    }
    Component.onCompleted: {
        ready = true;
        useGlass();
    }

    onNavigationRequested: request => {
        if (!/^(https?|about|data|blob):/.test(request.url))
            request.reject();
    }
    onNewWindowRequested: request => openWindow(request)
    onFeaturePermissionRequested: (origin, feature) => grantFeaturePermission(origin, feature, false)

    backgroundColor: glass ? "transparent" : "white" // what pages count on, also in the dark
    layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software
    layer.effect: Rounded { radius: Theme.largeRadius }

    PageQuestion {
        page: content
    }
    UnansweredCall {
        id: call

        anchors.fill: parent
        page: content
    }
}

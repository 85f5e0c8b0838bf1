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

    // A server may take the call and never say a word.
    property int patience: 60000
    property url asked
    property bool sends: false // which takes as long as it takes
    property bool silent: false
    onLoadingChanged: request => {
        if (request.status !== WebEngineView.LoadStartedStatus)
            return;
        asked = request.url;
        silent = false;
    }
    Timer {
        interval: content.patience
        running: content.loading && content.loadProgress === 0 && !content.sends
        onTriggered: {
            content.stop();
            content.silent = true;
        }
    }
    Rectangle {
        anchors.fill: parent
        visible: content.silent
        z: 1
        color: Theme.background

        Column {
            anchors.centerIn: parent
            spacing: Theme.padding

            Label {
                anchors.horizontalCenter: parent.horizontalCenter
                text: qsTr("This page doesn't answer.")
                color: Theme.secondary
            }
            Button {
                anchors.horizontalCenter: parent.horizontalCenter
                text: qsTr("Try Again")
                symbol: "arrow.clockwise"
                onClicked: content.url = content.asked
            }
        }
    }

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
        else if (request.isMainFrame)
            sends = request.navigationType === WebEngineNavigationRequest.FormSubmittedNavigation;
    }
    onNewWindowRequested: request => openWindow(request)
    onFeaturePermissionRequested: (origin, feature) => grantFeaturePermission(origin, feature, false)

    backgroundColor: glass ? "transparent" : "white" // what pages count on, also in the dark
    layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software
    layer.effect: Rounded { radius: Theme.largeRadius }
}

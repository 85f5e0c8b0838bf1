// qmllint skip
import QtQuick
import QtWebEngine
import Tindrel.Ui

// A web page. It goes to web addresses only, has no way into the application, and gets no camera, microphone, place or
// notification.
WebEngineView {
    id: content

    property url address
    property var openTab: null // takes an address that a click wants in a window of its own; else the page goes there itself
    property alias patience: call.patience // in milliseconds, with a server that doesn't answer
    property bool glass: false // see-through: the page takes the colours of what lies behind it
    readonly property alias question: question
    readonly property string glassColors: "glass(" + Theme.dark + ")"

    function pageScript(source: var): var {
        return Object.assign(WebEngine.script(), source, {
            injectionPoint: WebEngineScript.DocumentCreation,
            worldId: WebEngineScript.UserWorld, // which the page can't reach
            runsOnSubFrames: true
        });
    }
    function useScripts() {
        const scripts = [pageScript({ name: "forms", sourceUrl: Qt.resolvedUrl("forms.js") })];
        if (glass) {
            scripts.push(pageScript({ name: "glass", sourceUrl: Qt.resolvedUrl("glass.js") }),
                         pageScript({ name: "glass colors", sourceCode: glassColors }));
        }
        userScripts.collection = scripts;
    }

    focus: true
    onAddressChanged: url = address

    property bool ready: false // for scripts
    onGlassChanged: if (ready) useScripts()
    onGlassColorsChanged: {
        if (!ready || !glass)
            return;
        useScripts();
        runJavaScript(glassColors, WebEngineScript.UserWorld);
    }
    Component.onCompleted: {
        ready = true;
        useScripts();
    }

    function findUnsaved(answer: var): void { // gets whether the page would ask before somebody leaves it
        unsaved.find(answer);
    }

    onNavigationRequested: request => {
        if (unsaved.takesNavigation(request))
            return;
        if (!/^(https?|about|data|blob):/.test(request.url))
            request.reject();
        else if (request.isMainFrame)
            question.refuseAll();
    }
    onJavaScriptDialogRequested: request => {
        if (!unsaved.takesQuestion(request))
            question.askFor(request);
    }
    // The window itself is never handed over: a page that writes into one would end the application.
    onNewWindowRequested: request => {
        if (!request.userInitiated || !/^https?:/.test(request.requestedUrl))
            return;
        if (openTab)
            openTab(request.requestedUrl);
        else
            url = request.requestedUrl;
    }
    onFeaturePermissionRequested: (origin, feature) => grantFeaturePermission(origin, feature, false)
    onContextMenuRequested: request => {
        request.accepted = true;
        menu.open(request);
    }

    settings.pluginsEnabled: true // for documents
    backgroundColor: glass ? "transparent" : "white" // what pages count on, also in the dark
    layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software
    layer.effect: Rounded { radius: Theme.largeRadius }

    PageQuestion {
        id: question
        page: content
    }
    UnsavedText {
        id: unsaved
        page: content
        question: question
    }
    WebMenu {
        id: menu
        page: content
    }
    UnansweredCall {
        id: call
        page: content
        asked: question.asks
    }
    RefusedDownload {
        page: content
    }
}

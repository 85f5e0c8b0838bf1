// qmllint skip
import QtQuick
import QtWebEngine
import Tindrel.Services
import Tindrel.Ui

// What a web page or its server tells or asks, over that page alone: one that asks without end can still be left.
// Another question takes the place of one that waits.
Item {
    id: place

    required property WebEngineView page
    property var request: null
    property var toast: ({})

    readonly property bool asksToLeave: request !== null && (toast.leaves ?? false)

    function ask(asked: var, question: var): void {
        asked.accepted = true; // it is answered here
        if (request)
            refuse();
        toast = Object.assign({ iconImage: "globe", startValue: 0 }, question);
        request = asked;
    }
    function take(): var { // the request, which is answered now
        const answered = request;
        request = null;
        page.forceActiveFocus();
        return answered;
    }
    function accept(answer: var, password: string): void {
        if (toast.asksPassword)
            take().dialogAccept(answer, password);
        else
            take().dialogAccept(toast.kind === Toast.Text ? answer : "");
    }
    function refuse(): void {
        take().dialogReject();
    }
    function questionOf(script: var): var {
        const site = String(script.securityOrigin).replace(/^https?:\/\/|\/$/g, "");
        const text = script.message.slice(0, 1000);
        switch (script.type) {
        case JavaScriptDialogRequest.DialogTypeBeforeUnload:
            return { kind: Toast.Confirmation, headline: qsTr("Leave this page?"),
                     message: qsTr("What you have typed there may be lost."), leaves: true, destructive: true };
        case JavaScriptDialogRequest.DialogTypePrompt: // whose message would stand in its field
            return { kind: Toast.Text, headline: text || site, message: "", startText: script.defaultText };
        case JavaScriptDialogRequest.DialogTypeAlert:
            return { kind: Toast.Explanation, headline: site, message: text };
        default:
            return { kind: Toast.Confirmation, headline: site, message: text };
        }
    }

    readonly property bool takesEscape: true

    parent: page.parent // what lies in a page's view can't be read out
    x: page.x
    y: page.y
    z: 1
    width: page.width
    height: page.height
    visible: request !== null && page.visible
    onVisibleChanged: if (visible) view.forceActiveFocus()

    Connections {
        target: place.page
        function onJavaScriptDialogRequested(request) {
            place.ask(request, place.questionOf(request));
        }
        function onUrlChanged() {
            if (place.request && !place.asksToLeave)
                place.refuse(); // somebody went elsewhere
        }
        function onAuthenticationDialogRequested(request) {
            const isProxy = request.type === AuthenticationDialogRequest.AuthenticationTypeProxy;
            const host = isProxy ? request.proxyHost : String(request.url).replace(/^\w+:\/\/([^/]*).*/, "$1");
            place.ask(request, { kind: Toast.Text, headline: qsTr("Sign in to %1").arg(host), message: qsTr("Name"),
                                 iconImage: "lock", asksPassword: true });
        }
    }
    MouseArea {
        anchors.fill: parent
        hoverEnabled: true
        onWheel: wheel => wheel.accepted = true
    }
    Card {
        anchors.centerIn: parent
        width: Math.min(420, parent.width)
        height: view.implicitHeight
        Accessible.role: Accessible.Dialog
        Accessible.name: place.toast.headline ?? ""
        Accessible.description: place.toast.message ?? ""

        Loader {
            id: view

            anchors.fill: parent
            active: place.request !== null
            sourceComponent: ToastView {
                focus: true
                toast: place.toast
                onAnswered: answer => place.accept(answer, password)
                onCancelled: place.refuse()
                Keys.onEscapePressed: place.refuse()
            }
        }
    }
}

// qmllint skip
import QtQuick
import QtWebEngine
import Tindrel.Services
import Tindrel.Ui

// What a web page or its server tells or asks, over that page alone: one that asks without end can still be left. The
// questions wait in a row, and begin with the keys only where they are seen.
Item {
    id: place

    required property WebEngineView page
    property var shown: null // the question that is asked now, { request, toast }
    property var waiting: [] // those after it
    property var refusedRealms: [] // nobody is asked for them again until the page goes on

    readonly property var leaving: ({ kind: Toast.Confirmation, headline: qsTr("Leave this page?"),
                                      message: qsTr("What you have typed there may be lost."), leaves: true,
                                      destructive: true })
    readonly property var toast: shown?.toast ?? {}
    readonly property bool asks: shown !== null
    readonly property bool asksToLeave: toast.leaves ?? false
    signal answersToLeave(bool goes)

    function ask(request: var, toast: var): void {
        request.accepted = true; // it is answered here
        const question = { request: request, toast: Object.assign({ iconImage: "globe", startValue: 0 }, toast) };
        if (!shown || (toast.leaves && asksToLeave)) { // the page itself, in whose place somebody was asked
            show(question);
        } else if (toast.leaves) { // somebody wants to go now
            waiting.unshift(shown);
            show(question);
        } else {
            waiting.push(question);
        }
    }
    function show(question: var): void {
        view.active = false; // each begins with empty fields
        shown = question ?? null;
        view.active = asks;
        takeKeys();
    }
    function takeKeys(): void {
        if (!isSeen)
            return;
        view.focus = false; // or they would come without their reason
        view.forceActiveFocus(Qt.ShortcutFocusReason); // seen, as after a key
    }

    // The requests that are answered now. A server asks once for each file of a page: one answer serves its whole realm.
    function take(): var {
        const answered = [shown].concat(waiting.filter(other => toast.realm && other.toast.realm === toast.realm));
        waiting = waiting.filter(other => !answered.includes(other));
        page.focus = true; // and with it the keys, if the question has them
        show(waiting.shift());
        return answered.map(question => question.request);
    }
    function accept(answer: var, password: string): void {
        const text = toast.kind === Toast.Text ? answer : "";
        const signsIn = toast.asksPassword ?? false;
        if (asksToLeave)
            answersToLeave(true);
        take().forEach(request => signsIn ? request.dialogAccept(text, password) : request.dialogAccept(text));
    }
    function refuse(): void {
        if (toast.realm)
            refusedRealms.push(toast.realm);
        if (asksToLeave)
            answersToLeave(false);
        take().forEach(request => request.dialogReject());
    }
    function refuseAll(): void { // somebody goes elsewhere
        while (asks && !asksToLeave)
            refuse();
        refusedRealms = [];
    }

    function holdsPage(): bool { // which does nothing until a question of its scripts is answered
        return asks && [shown, ...waiting].some(question => !question.toast.realm);
    }
    function askToLeave(leave: var, stay: var): void { // in place of the page, which can't
        ask({ dialogAccept: leave, dialogReject: stay }, leaving);
    }
    function askFor(script: var): void {
        ask(script, questionOf(script));
    }
    function questionOf(script: var): var {
        const site = String(script.securityOrigin).replace(/^https?:\/\/|\/$/g, "");
        const text = script.message.slice(0, 1000);
        switch (script.type) {
        case JavaScriptDialogRequest.DialogTypeBeforeUnload:
            return leaving;
        case JavaScriptDialogRequest.DialogTypePrompt: // whose message would stand in its field
            return { kind: Toast.Text, headline: text || site, message: "", startText: script.defaultText };
        case JavaScriptDialogRequest.DialogTypeAlert:
            return { kind: Toast.Explanation, headline: site, message: text };
        default:
            return { kind: Toast.Confirmation, headline: site, message: text };
        }
    }

    readonly property bool takesEscape: true
    readonly property bool isSeen: visible && enabled

    parent: page.parent // what lies in a page's view can't be read out
    x: page.x
    y: page.y
    z: 1
    width: page.width
    height: page.height
    visible: asks && page.visible
    onIsSeenChanged: takeKeys()

    Connections {
        target: place.page
        function onAuthenticationDialogRequested(request) {
            const isProxy = request.type === AuthenticationDialogRequest.AuthenticationTypeProxy;
            const server = isProxy ? request.proxyHost : String(request.url).replace(/^(\w+:\/\/)([^/]*@)?([^/]*).*/, "$1$3");
            const realm = server + " " + request.realm;
            if (place.refusedRealms.includes(realm)) {
                request.accepted = true;
                request.dialogReject();
                return;
            }
            place.ask(request, { kind: Toast.Text, headline: qsTr("Sign in to %1").arg(server.replace(/^\w+:\/\//, "")),
                                 message: qsTr("Name"), iconImage: "lock", asksPassword: true, realm: realm });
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
        height: Math.min(view.implicitHeight, parent.height)
        Accessible.role: Accessible.Dialog
        Accessible.name: place.toast.headline ?? ""
        Accessible.description: place.toast.message ?? ""

        Loader {
            id: view

            anchors.fill: parent
            active: false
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

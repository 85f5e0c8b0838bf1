// qmllint skip
import QtQuick
import QtWebEngine
import Tindrel.Services
import Tindrel.Ui

// What a web page tells or asks, over that page alone: one that asks without end can still be left.
Item {
    id: place

    required property WebEngineView page
    property var request: null
    property var toast: ({})

    function ask(asked: var): void {
        asked.accepted = true; // it is answered here
        const site = String(asked.securityOrigin).replace(/^https?:\/\/|\/$/g, "");
        const text = asked.message.slice(0, 1000);
        const kind = { [JavaScriptDialogRequest.DialogTypeAlert]: Toast.Explanation,
                       [JavaScriptDialogRequest.DialogTypePrompt]: Toast.Text }[asked.type] ?? Toast.Confirmation;
        const isText = kind === Toast.Text; // whose message would stand in its field
        toast = { kind: kind, headline: isText && text ? text : site, message: isText ? "" : text || asked.title,
                  iconImage: "globe", startText: asked.defaultText, startValue: 0 };
        request = asked;
        view.forceActiveFocus();
    }
    function answer(text: var): void {
        const answered = request;
        request = null;
        page.forceActiveFocus();
        if (text === null)
            answered.dialogReject();
        else
            answered.dialogAccept(text);
    }

    readonly property bool takesEscape: true

    parent: page.parent // what lies in a page's view can't be read out
    x: page.x
    y: page.y
    z: 1
    width: page.width
    height: page.height
    visible: request !== null && page.visible

    Connections {
        target: place.page
        function onJavaScriptDialogRequested(request) { place.ask(request); }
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
                onAnswered: answer => place.answer(place.toast.kind === Toast.Text ? answer : "")
                onCancelled: place.answer(null)
                Keys.onEscapePressed: place.answer(null)
            }
        }
    }
}

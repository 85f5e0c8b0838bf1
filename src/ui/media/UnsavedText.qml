// qmllint skip
import QtQml
import QtWebEngine

// Finds out whether a page would ask before somebody leaves it, as it does about text that was typed there. It is told
// to load anew, and kept from that: the page stays as it is, whatever it says. The engine waits half a second for a page
// that hangs, but says nothing where an earlier question has only just been answered.
Timer {
    id: deadline

    required property WebEngineView page
    required property PageQuestion question
    property var tell: null // gets the answer
    property bool loadsAnew: false // until the engine comes to it, however late

    function find(answer: var): void {
        const goes = page.loading && page.loadProgress === 0; // it has been asked already
        if (question.holdsPage()) {
            answer(true);
        } else if (goes || /^(about:|$)/.test(page.url)) {
            answer(false);
        } else if (!tell) {
            tell = answer;
            loadsAnew = true;
            page.triggerWebAction(WebEngineView.Reload);
        }
    }
    function end(asks: bool): void {
        const answer = tell;
        tell = null;
        if (answer)
            answer(asks);
    }

    interval: 1500
    running: tell !== null
    onTriggered: end(true)

    // Whether what the page wants is only its answer.
    function takesQuestion(script: var): bool {
        if (!tell || script.type !== JavaScriptDialogRequest.DialogTypeBeforeUnload)
            return false;
        script.accepted = true;
        script.dialogReject();
        loadsAnew = false;
        end(true);
        return true;
    }
    function takesNavigation(request: var): bool {
        if (!loadsAnew || !request.isMainFrame)
            return false;
        const isOurs = request.navigationType === WebEngineNavigationRequest.ReloadNavigation;
        if (isOurs)
            request.reject();
        loadsAnew = false;
        end(false);
        return isOurs;
    }
}

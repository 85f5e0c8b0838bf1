// qmllint skip
import QtQml
import QtWebEngine

// Finds out whether a page would ask before somebody leaves it, as it does about text that was typed there. It is told
// to load anew, and kept from that: the page stays as it is, whatever it says. It has nothing to ask once the engine
// comes to load it and a script that was sent behind the question is back. The engine alone doesn't tell: it waits only
// half a second for a busy page. Nor does the script: just after another question, the engine may not ask the page.
Timer {
    id: deadline

    required property WebEngineView page
    required property PageQuestion question
    property var tell: null // gets the answer
    property bool loadsAnew: false // until the engine comes to it, however late
    property int asked: 0 // the page's process, until the page is past it, however late

    function find(answer: var): void {
        const goes = page.loading && page.loadProgress === 0; // it has been asked already
        if (tell)
            return; // one answer serves all
        if (question.holdsPage() || isBusy()) {
            answer(true);
        } else if (goes || /^(about:|$)/.test(page.url)) {
            answer(false);
        } else {
            tell = answer;
            loadsAnew = true;
            asked = page.renderProcessPid;
            page.triggerWebAction(WebEngineView.Reload);
            page.runJavaScript("0", () => {
                asked = 0;
                settle();
            });
        }
    }
    function isBusy(): bool { // with what it did before it was asked
        return asked !== 0 && asked === page.renderProcessPid;
    }
    function settle(): void {
        if (!loadsAnew && asked === 0)
            end(false);
    }
    function end(asks: bool): void {
        const answer = tell;
        tell = null;
        if (answer)
            answer(asks);
    }

    interval: 2500 // then it counts as asking
    running: tell !== null
    onTriggered: end(true)

    // Whether what the page wants is only its answer.
    function takesQuestion(script: var): bool {
        if (!isBusy() || script.type !== JavaScriptDialogRequest.DialogTypeBeforeUnload)
            return false;
        script.accepted = true;
        script.dialogReject();
        asked = 0;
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
        settle();
        return isOurs;
    }
}

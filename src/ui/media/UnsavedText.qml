// qmllint skip
import QtQml
import QtWebEngine

// Finds out whether a page would ask before somebody leaves it, as it does about text that was typed there. It is told
// to load anew, and kept from that: the page stays as it is, whatever it says.
Timer {
    id: deadline

    required property WebEngineView page
    required property PageQuestion question
    property var tell: null // gets the answer
    property int asked: 0 // the page's process, until it has answered, however late

    function find(answer: var): void {
        const goes = page.loading && page.loadProgress === 0; // it has been asked already
        if (tell)
            return; // one answer serves all
        if (question.holdsPage()) {
            answer(true);
        } else if (goes || page.renderProcessPid === 0 || /^(about:|$)/.test(page.url)) { // or it has crashed
            answer(false);
        } else {
            tell = answer;
            page.runJavaScript("0", ask); // the engine takes an earlier answer for this one while the page isn't past it
        }
    }
    function ask(): void {
        if (!tell)
            return;
        asked = page.renderProcessPid;
        page.triggerWebAction(WebEngineView.Reload);
    }
    function isAsked(): bool {
        return asked !== 0 && asked === page.renderProcessPid;
    }
    function end(asks: bool): void {
        const answer = tell;
        tell = null;
        answer?.(asks);
    }

    interval: 2500 // then it counts as asking
    running: tell !== null
    onTriggered: end(true)

    // Whether what the page wants is only its answer.
    function takesQuestion(script: var): bool {
        if (!isAsked() || script.type !== JavaScriptDialogRequest.DialogTypeBeforeUnload)
            return false;
        script.accepted = true;
        script.dialogReject();
        asked = 0;
        end(true);
        return true;
    }
    function takesNavigation(request: var): bool {
        if (!isAsked() || !request.isMainFrame)
            return false;
        const isOurs = request.navigationType === WebEngineNavigationRequest.ReloadNavigation;
        if (isOurs)
            request.reject();
        asked = 0;
        end(false);
        return isOurs;
    }
}

// qmllint skip
import QtQuick
import QtWebEngine
import Tindrel.Ui

// A server may take a call and never say a word. Below the page that is still there, a line tells that one waits for
// it. After a minute the call is given up, and can be made again.
PageNotice {
    id: notice

    required property WebEngineView page
    property int patience: 60000
    property url address
    readonly property string host: String(address).replace(/^\w+:\/\/([^/]*@)?([^/]*).*/, "$2")
    property bool sends: false // a form, which takes as long as it takes
    property bool unanswered: false
    property bool asked: false // by the server, which waits itself
    readonly property bool waits: page.loading && page.loadProgress === 0 && !asked

    function giveUp() {
        page.stop();
        unanswered = true;
    }

    visible: unanswered || slow
    text: unanswered ? qsTr("%1 doesn't answer.").arg(host) : qsTr("Waiting for %1").arg(host)
    offersRetry: unanswered
    closeName: unanswered ? qsTr("Dismiss") : qsTr("Stop")
    onRetried: page.url = address
    onClosed: unanswered ? unanswered = false : page.stop()

    property bool slow: false // most servers answer before anybody could read a word
    onWaitsChanged: slow = false
    Timer {
        interval: 300
        running: notice.waits
        onTriggered: notice.slow = true
    }

    Connections {
        target: notice.page

        function onNavigationRequested(request) {
            if (request.isMainFrame)
                notice.sends = request.navigationType === WebEngineNavigationRequest.FormSubmittedNavigation;
        }
        function onLoadingChanged(request) {
            if (request.status !== WebEngineView.LoadStartedStatus)
                return;
            notice.address = request.url;
            notice.unanswered = false;
        }
    }
    Timer {
        interval: notice.patience
        running: notice.waits && !notice.sends
        onTriggered: notice.giveUp()
    }
}

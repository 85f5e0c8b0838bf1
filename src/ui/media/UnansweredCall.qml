// qmllint skip
import QtQuick
import QtQuick.Layouts
import QtWebEngine
import Tindrel.Ui

// A server may take a call and never say a word. Below the page that is still there, a line tells that one waits for
// it. After a minute the call is given up, and can be made again.
Card {
    id: notice

    required property WebEngineView page
    property int patience: 60000
    property url address
    readonly property string host: String(address).replace(/^\w+:\/\/([^/]*).*/, "$1")
    property bool sends: false // a form, which takes as long as it takes
    property bool unanswered: false
    readonly property bool waits: page.loading && page.loadProgress === 0

    function giveUp() {
        page.stop();
        unanswered = true;
    }

    anchors.horizontalCenter: parent.horizontalCenter
    anchors.bottom: parent.bottom
    anchors.bottomMargin: Theme.padding
    width: line.implicitWidth + 2 * Theme.padding
    height: line.implicitHeight + 2 * Theme.spacing
    visible: unanswered || slow
    z: 1 // over the page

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

    RowLayout {
        id: line

        anchors.centerIn: parent
        spacing: Theme.spacing

        Spinner {
            visible: !notice.unanswered
        }
        Label {
            text: notice.unanswered ? qsTr("%1 doesn't answer.").arg(notice.host) : qsTr("Waiting for %1").arg(notice.host)
            color: Theme.secondary
        }
        Button {
            visible: notice.unanswered
            text: qsTr("Try Again")
            symbol: "arrow.clockwise"
            onClicked: notice.page.url = notice.address
        }
        Button {
            look: Button.Icon
            borderWidth: 0
            symbol: "xmark"
            Accessible.name: notice.unanswered ? qsTr("Dismiss") : qsTr("Stop")
            onClicked: notice.unanswered ? notice.unanswered = false : notice.page.stop()
        }
    }
}

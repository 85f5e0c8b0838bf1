// qmllint skip
import QtQuick
import QtWebEngine
import Tindrel.Ui

// A server may take a call and never say a word. After a minute the page is given up, and can be asked for again.
Rectangle {
    id: notice

    required property WebEngineView page
    property int patience: 60000
    property url address
    property bool sends: false // a form, which takes as long as it takes

    visible: false
    z: 1 // over the page
    color: Theme.background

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
            notice.visible = false;
        }
    }
    Timer {
        interval: notice.patience
        running: notice.page.loading && notice.page.loadProgress === 0 && !notice.sends
        onTriggered: {
            notice.page.stop();
            notice.visible = true;
        }
    }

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
            onClicked: notice.page.url = notice.address
        }
    }
}

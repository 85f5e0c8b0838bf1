// qmllint skip
import QtQuick
import QtWebEngine

// A window that looks into a web page, and goes with it.
Window {
    id: window

    required property WebEngineView page

    width: 900
    height: 600
    visible: true
    title: qsTr("Developer tools: %1").arg(page?.title ?? "")
    onPageChanged: if (!page) close()

    WebEngineView {
        id: tools

        anchors.fill: parent
        onWindowCloseRequested: window.close()
        Component.onCompleted: window.page.devToolsView = tools // the other way round it crashes
    }
}

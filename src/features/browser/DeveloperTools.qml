// qmllint skip
import QtQuick
import QtWebEngine

// A window that looks into a web page.
Window {
    id: window

    required property WebEngineView page

    width: 900
    height: 600
    visible: true
    title: qsTr("Developer tools: %1").arg(page?.title ?? "")

    WebEngineView {
        id: tools

        anchors.fill: parent
        Component.onCompleted: window.page.devToolsView = tools // the other way round it crashes
    }
}

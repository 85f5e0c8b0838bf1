pragma Singleton
pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Browser
import Tindrel.Services
import Tindrel.Ui

// The web views of all tabs, one over the other. They outlive the browser's page, which takes them in with `parent`.
Item {
    id: views

    readonly property bool shown: parent !== null

    Repeater {
        model: WebEngine

        Item {
            id: entry

            required property string tab
            required property string urlString
            required property bool renderGlass
            readonly property bool selected: WebEngine.activeTab === tab
            readonly property bool needed: selected && views.shown
            readonly property bool takesKeys: needed && urlString !== "" // an empty tab begins with its address

            anchors.fill: parent
            opacity: selected ? 1 : 0
            scale: selected ? 1 : 0.88
            z: selected ? 1 : -1
            visible: opacity > 0 // a hidden page draws no more
            enabled: selected

            Behavior on opacity { NumberMotion { curve: Motion.smooth } }
            Behavior on scale { NumberMotion { curve: Motion.spring } }

            // Each page is loaded when its tab is first selected. It keeps what was typed there while nobody is signed
            // in, for the same account alone.
            property string account
            onNeededChanged: {
                if (!needed)
                    return;
                if (page.item) {
                    page.item.audioMuted = false;
                    return;
                }
                account = Session.userId;
                page.setSource("BrowserWebView.qml", { tab: entry.tab, glass: Qt.binding(() => entry.renderGlass) });
            }

            Loader {
                id: page
                anchors.fill: parent
                focus: entry.takesKeys
            }
            Connections {
                target: WebPages
                function onOpenTab() { // it may be there already, with the keys in its address
                    if (entry.takesKeys)
                        page.forceActiveFocus();
                }
            }
            Connections {
                target: Session
                function onEnded() {
                    if (page.item)
                        page.item.audioMuted = true; // nobody could reach a video until the page is opened again
                }
                function onBegan() {
                    if (entry.account !== Session.userId)
                        page.source = "";
                }
            }
        }
    }
}

import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Ui

// Content that comes from the service. Until it is there, its place is marked; when it doesn't come, the view says why
// and offers another try. It tries by itself when its page is opened again, and once there is a connection.
//
//   LoadedView {
//       loading: Feeds.generatedImagePaginator.loading
//       GridView { anchors.fill: parent; model: Feeds.generatedImagePaginator }
//   }
//
// Without a `loading`, null, the content is there already, or `ready` says when: ready: page.user !== null
Item {
    id: view

    required property Loading loading
    default property alias content: content.data
    property alias skeleton: skeleton.data // neutral blocks where the content will be
    property string failure: qsTr("This could not be loaded.")
    property string error: loading?.error ?? "" // a view that shows more than `loading` brings may add to it
    property bool saysFailure: true // a page with several of these may say it in one place
    property real shownEnd: height // in a page that is longer than the window: what the window shows of this

    signal retried()

    property bool ready: loading?.ready ?? true
    readonly property bool failed: error !== ""
    property bool asked: false // by the user, for another try: with its button, or by opening the page again

    function load() {
        if (visible)
            loading?.load();
    }

    function open() {
        asked = visible && failed;
        load();
    }

    onVisibleChanged: open()
    onLoadingChanged: load()
    Component.onCompleted: open()

    Connections {
        target: view.loading
        function onChanged() {
            if (view.loading.active)
                return;
            view.asked = false;
            if (!view.failed)
                view.load(); // the list may have become another one, or the session
        }
    }
    Timer {
        interval: 5000
        repeat: true
        running: view.visible && (view.loading?.offline ?? false) && !view.loading.active
        onTriggered: view.load()
    }

    Item {
        id: content
        anchors.fill: parent
        visible: view.ready
    }

    Shimmer {
        anchors.fill: parent
        visible: !view.ready && !view.failed
        clip: true

        Item {
            id: skeleton
            anchors.fill: parent
            visible: children.length > 0
        }
        SkeletonTiles {
            anchors.fill: parent
            visible: !skeleton.visible
        }
    }

    // In the middle of an empty place, or below what is there already, clear of the window's bars.
    Panel {
        id: notice

        readonly property real lowest: Math.max(0, Math.min(view.height, view.shownEnd) - height - PageMargins.bottom
                                                   - Theme.padding)

        visible: view.failed && view.saysFailure
        implicitWidth: Math.min(message.implicitWidth + 2 * Theme.padding, view.width - 2 * Theme.padding)
        implicitHeight: message.implicitHeight + 2 * Theme.padding
        x: (view.width - width) / 2
        y: view.ready ? lowest : Math.min(lowest, (view.height - height) / 2)

        ColumnLayout {
            id: message
            anchors.fill: parent
            anchors.margins: Theme.padding
            spacing: Theme.spacing

            Label {
                text: view.failure
                type: Type.Headline
                horizontalAlignment: Text.AlignHCenter
                wrapMode: Text.Wrap
                Layout.fillWidth: true
            }
            Label {
                text: view.error
                Accessible.role: Accessible.AlertMessage
                Accessible.name: text
                color: Theme.secondary
                horizontalAlignment: Text.AlignHCenter
                wrapMode: Text.Wrap
                Layout.fillWidth: true
                Layout.maximumWidth: 420
            }
            Button {
                text: qsTr("Try Again")
                symbol: "arrow.clockwise"
                Layout.alignment: Qt.AlignHCenter
                busy: view.asked && (view.loading?.active ?? false)
                onClicked: {
                    view.asked = true;
                    view.load();
                    view.retried();
                }
            }
        }
    }
}

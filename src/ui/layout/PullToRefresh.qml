import QtQuick
import Tindrel.Ui

// Refreshes a list, a grid or any other Flickable that is pulled down and let go, or when F5 is pressed.
//
//   GridView { id: grid; … }
//   PullToRefresh { flickable: grid; loading: feed.loading; onRefresh: feed.reload() }
Item {
    id: control

    enum RefreshState { Waiting, Primed, Loading }

    required property Flickable flickable
    property bool loading: false // of what `refresh` asked for; the indicator stays until it is over
    property real inset: flickable.topMargin // of the indicator
    property Component indicator: Spinner { width: 24; height: 24 }
    property int refreshState: PullToRefresh.Waiting

    readonly property real threshold: 68
    readonly property real pull: flickable.originY - flickable.topMargin - flickable.contentY

    signal refresh

    function start() {
        if (refreshState === PullToRefresh.Loading)
            return;
        refreshState = PullToRefresh.Loading;
        refresh();
        if (!loading)
            refreshState = PullToRefresh.Waiting;
    }

    onPullChanged: {
        if (pull > threshold && refreshState === PullToRefresh.Waiting)
            refreshState = PullToRefresh.Primed;
        else if (pull < threshold && refreshState === PullToRefresh.Primed)
            start();
    }
    onLoadingChanged: if (!loading && refreshState === PullToRefresh.Loading) refreshState = PullToRefresh.Waiting

    parent: flickable.parent
    anchors.fill: flickable
    z: flickable.z + 1

    Shortcut {
        sequence: "F5"
        enabled: control.visible
        onActivated: control.start()
    }

    Panel {
        anchors.horizontalCenter: parent.horizontalCenter
        y: control.inset + Theme.padding
        width: 44
        height: 44
        radius: height / 2
        visible: opacity > 0
        opacity: control.refreshState === PullToRefresh.Waiting ? 0 : 1
        scale: 0.68 + 0.32 * opacity
        Behavior on opacity { NumberMotion { curve: Motion.smooth } }

        Lazy {
            anchors.centerIn: parent
            active: parent.visible
            content: control.indicator
        }
    }
}

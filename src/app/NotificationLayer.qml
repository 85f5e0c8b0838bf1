import QtQuick
import Tindrel.Services
import Tindrel.Ui

// The banner at the top edge. A press runs its action; a drag of 10 points in any direction takes it away.
Item {
    id: banners

    readonly property bool shown: Presenter.notificationShown
    readonly property var edgeColors: ({
        [NotificationItem.Success]: Theme.success,
        [NotificationItem.Error]: Theme.error,
        [NotificationItem.Warning]: Theme.warning
    })

    Connections {
        target: Presenter
        function onNotificationChanged() {
            if (!banners.shown)
                Presenter.edgeColor = "transparent";
            else if (Presenter.notification.notificationType in banners.edgeColors)
                Presenter.edgeColor = banners.edgeColors[Presenter.notification.notificationType];
        }
    }

    NotificationView {
        id: banner

        notification: Presenter.notification
        anchors.horizontalCenter: parent.horizontalCenter
        y: banners.shown ? Theme.padding : -height
        width: Math.min(424, parent.width - 2 * Theme.padding)
        visible: y > -height
        onClicked: Presenter.tapNotification()

        Behavior on y { NumberMotion { curve: Motion.slide } }

        DragHandler {
            target: null
            dragThreshold: 10
            grabPermissions: PointerHandler.CanTakeOverFromAnything
            onActiveChanged: if (active) Presenter.dismissNotification()
        }
    }
}

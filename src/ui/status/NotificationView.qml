import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Ui

// A banner that reports an outcome; pressing it is `clicked`.
Button {
    id: view

    required property var notification // a NotificationItem

    implicitWidth: 368
    radius: Theme.mediumRadius
    padding: Theme.padding
    horizontalPadding: Theme.padding
    text: notification.headline || notification.message
    Accessible.description: notification.message
    color: {
        if (notification.accentColor?.valid)
            return notification.accentColor;
        switch (notification.notificationType) {
        case NotificationItem.Success:
            return Theme.success;
        case NotificationItem.Error:
            return Theme.error;
        case NotificationItem.Warning:
            return Theme.warning;
        }
        return Theme.accent;
    }

    contentItem: RowLayout {
        spacing: 12
        Accessible.role: Accessible.AlertMessage // which a button itself can't be
        Accessible.name: [view.notification.headline, view.notification.message].filter(Boolean).join(". ")

        Symbol {
            visible: name !== ""
            name: view.notification.iconImage
            color: view.color
        }
        ColumnLayout {
            spacing: 2

            Label {
                visible: text !== ""
                text: view.notification.headline
                type: Type.Headline
                weight: Font.Normal
                wrapMode: Text.Wrap
                Layout.fillWidth: true
            }
            Label {
                visible: text !== ""
                text: view.notification.message
                type: Type.Subheadline
                color: Theme.secondary
                wrapMode: Text.Wrap
                elide: Text.ElideRight
                maximumLineCount: 2
                Layout.fillWidth: true
            }
        }
    }
}

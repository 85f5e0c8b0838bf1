pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Ui

// What the service has to say to the user, in as many columns as the pictures below.
GridLayout {
    id: list

    readonly property alias count: messages.count

    columnSpacing: Theme.padding
    rowSpacing: Theme.padding

    Repeater {
        id: messages

        model: Inbox

        MessageCard {
            required property int index

            busy: Inbox.answering
            onShown: Inbox.markViewed(index)
            onAnswered: action => Inbox.answer(index, action)
            Layout.fillWidth: true
            Layout.preferredWidth: 1 // all alike
            Layout.fillHeight: true
        }
    }
}

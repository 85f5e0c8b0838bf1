pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Profile
import Tindrel.Services
import Tindrel.Ui

// What the service has to say to the user, in as many columns as the pictures below. Each message is made, and counts
// as read, when it first comes in sight.
GridLayout {
    id: list

    required property real viewY // of what is seen of the list
    required property real viewHeight
    readonly property alias count: messages.count

    function makeSeen() {
        for (let i = 0; i < count; ++i) {
            const place = messages.itemAt(i) as Lazy;
            const isPlaced = place.height > 0;
            if (isPlaced && place.y + place.height > viewY && place.y < viewY + viewHeight)
                place.active = true;
        }
    }

    function look() {
        Qt.callLater(makeSeen); // qmllint disable
    }

    columnSpacing: Theme.padding
    rowSpacing: Theme.padding
    onViewYChanged: look()
    onViewHeightChanged: look()
    onHeightChanged: look()

    Repeater {
        id: messages

        model: Profile.isOwn ? Inbox : null

        Lazy {
            id: place

            required property int index
            required property var model

            active: false
            onHeightChanged: list.look()
            implicitHeight: item?.implicitHeight ?? 96
            Layout.fillWidth: true
            Layout.preferredWidth: 1 // all alike
            Layout.fillHeight: true

            MessageCard {
                anchors.fill: parent
                title: place.model.title
                subtitle: place.model.subtitle
                body: place.model.body
                imageURL: place.model.imageURL
                senderLabel: place.model.senderLabel
                senderImageURL: place.model.senderImageURL
                sent: place.model.sent
                viewed: place.model.viewed
                actions: place.model.actions
                busy: Inbox.answering
                onShown: Inbox.markViewed(place.index)
                onAnswered: action => Inbox.answer(place.index, action)
            }
        }
    }
}

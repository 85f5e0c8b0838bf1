import QtQuick
import Tindrel.App
import Tindrel.Services
import Tindrel.Ui

// Shows the current studio page, scrolled where it is too high. A page without a height of its own fills the panel.
FloatingPanel {
    id: panel

    readonly property var content: page.item
    readonly property real room: Math.min(540, Window.height - PageMargins.top - PageMargins.bottom)

    Binding { // a page with such a property says whether it holds anything that isn't saved
        target: Presenter.studio
        property: "confirmsDismiss"
        value: panel.content?.confirmsDismiss ?? false
    }

    title: content?.title ?? ""
    width: Math.min(720, Window.width - 2 * Theme.padding)
    height: page.ownHeight > 0 ? Math.min(room, page.ownHeight + 2 * Theme.padding) : room
    clip: true

    Flickable {
        id: scroll

        anchors.fill: parent
        contentHeight: page.height + 2 * Theme.padding
        boundsBehavior: Flickable.StopAtBounds

        FollowFocus { flickable: scroll }
        KeepsKeys { // one page leads to another
            place: page
            beginsAtFirst: true
        }

        Loader {
            id: page

            readonly property real ownHeight: panel.content?.implicitHeight ?? 0

            x: Theme.padding
            y: Theme.padding
            width: panel.width - 2 * Theme.padding
            height: ownHeight > 0 ? ownHeight : panel.room - 2 * Theme.padding
            focus: true
            source: Pages.view("studio/" + Presenter.studio.page)
        }
    }
}

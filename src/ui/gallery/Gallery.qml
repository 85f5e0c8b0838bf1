import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

// Shows all of the kit on one page: each file named …Section.qml beside this one is a section.
Backdrop {
    id: gallery

    implicitWidth: 1280
    implicitHeight: page.contentHeight

    Rectangle {
        anchors.fill: parent
        color: Theme.background
    }
    Flickable {
        id: page
        anchors.fill: parent
        contentHeight: sections.implicitHeight + 2 * sections.y
        contentWidth: width
        ScrollBar.vertical: ScrollBar {}

        FollowFocus { flickable: page }

        ColumnLayout {
            id: sections
            x: 32
            y: 32
            width: parent.width - 2 * x
            spacing: 36

            Label { text: "Gallery"; type: Type.LargeTitle; design: Type.Serif; weight: Font.Bold }
            ThemeSection {}
            BrandSection {}
            ControlsSection {}
            TextSection {}
            StatusSection {}
            MediaSection {}
            EffectsSection {}
            LayoutSection {}
            DreamSection {}
            ImagesSection {}
        }
    }
}

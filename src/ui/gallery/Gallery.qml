import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

// Shows all of the kit on one page: each file named …Section.qml beside this one is a section.
Rectangle {
    id: gallery

    implicitWidth: 1280
    implicitHeight: sections.implicitHeight + 2 * Theme.largeRadius
    color: Theme.background

    Flickable {
        anchors.fill: parent
        contentHeight: gallery.implicitHeight
        contentWidth: width

        ColumnLayout {
            id: sections
            x: Theme.largeRadius
            y: Theme.largeRadius
            width: parent.width - 2 * Theme.largeRadius
            spacing: 32

            Label { text: "Gallery"; type: Type.LargeTitle; design: Type.Serif; weight: Font.Bold }
            ThemeSection {}
            ControlsSection {}
            StatusSection {}
            MediaSection {}
            DreamSection {}
            EffectsSection {}
            LayoutSection {}
            ImagesSection {}
        }
    }
}

import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

// For whoever builds the application.
SettingsSection {
    title: "Developer"

    SettingsRow {
        text: "Gallery"
        symbol: "slider.horizontal.3"
        onClicked: gallery.show()

        GalleryWindow { id: gallery }
    }
    Item { Layout.fillWidth: true; Layout.preferredWidth: 1 }
}

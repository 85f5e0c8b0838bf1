import QtQuick
import QtQuick.Controls.impl
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Settings
import Tindrel.Ui

// Who made it, and which edition this is. Leads to the designer's page.
Button {
    id: credits

    look: Button.Cell
    radius: Theme.mediumRadius
    padding: Theme.spacing
    text: qsTr("About the designer")
    onClicked: Presenter.showWebsite(Links.designer)

    contentItem: RowLayout {
        spacing: Theme.padding

        IconImage {
            source: Qt.resolvedUrl("signature.svg")
            sourceSize.width: 204
            fillMode: Image.PreserveAspectFit
            color: Theme.hierarchyLow
            Layout.preferredWidth: 102
            Layout.preferredHeight: 36
        }
        Label {
            text: qsTr("Designed by the Tindrel studio") + "\n© " + new Date().getFullYear() + " Tindrel. "
                  + qsTr("All rights reserved.")
            type: Type.Subheadline
            weight: Font.Medium
            color: Theme.hierarchyLow
            Layout.fillWidth: true
        }
        Label {
            text: SettingsActions.versionText
            type: Type.Subheadline
            weight: Font.Medium
            color: Theme.hierarchyLow
            horizontalAlignment: Text.AlignRight
        }
    }
}

import QtQuick
import QtQuick.Controls.impl
import Tindrel.Services
import Tindrel.Settings
import Tindrel.Ui

// Who made it, and which edition this is. Leads to the designer's page.
Button {
    id: credits

    look: Button.Cell
    radius: Theme.mediumRadius
    padding: Theme.padding
    text: qsTr("About the designer")
    onClicked: Presenter.showWebsite(Links.designer)

    contentItem: Column {
        spacing: 6

        IconImage {
            width: 102
            height: 42
            source: Qt.resolvedUrl("signature.svg")
            sourceSize.width: 204
            fillMode: Image.PreserveAspectFit
            color: Theme.hierarchyLow
        }
        Repeater {
            model: [qsTr("Designed by the Tindrel studio"),
                    "© " + new Date().getFullYear() + " Tindrel. " + qsTr("All rights reserved."),
                    SettingsActions.versionText]

            Label {
                required property string modelData
                text: modelData
                type: Type.Subheadline
                weight: Font.Medium
                color: Theme.hierarchyLow
            }
        }
    }
}

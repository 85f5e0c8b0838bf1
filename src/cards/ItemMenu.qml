import QtQuick
import Tindrel.Cards
import Tindrel.Ui

// Everything that can be done with a picture or a video.
Menu {
    id: menu

    required property GeneratedItem item
    required property bool ofLibrary
    readonly property bool isPicture: !item.isVideo
    readonly property bool isReusable: item.reusable && (ofLibrary || isPicture)
    readonly property bool isFound: String(isPicture ? item.pictureURL : item.videoURL) !== ""
    readonly property bool isReportable: isPicture && !item.isOwn

    signal selectRequested
    signal deleteRequested

    component Detail: Label {
        width: parent.width - 20
        wrapMode: Text.Wrap
        color: Theme.secondary
    }

    Menu {
        title: qsTr("Render Details")
        symbol: "info.circle"

        Column {
            width: 300
            padding: 10
            spacing: Theme.spacing

            Detail {
                visible: menu.item.detailsQuotePrompt
                text: menu.item.prompt
            }
            Detail {
                visible: menu.item.detailsQuotePrompt && text !== ""
                text: menu.item.negativePrompt
                italic: true
            }
            Divider {
                visible: menu.item.detailsQuotePrompt
                width: parent.width - 20
                height: 1
            }
            Detail {
                text: menu.item.renderDetails
            }
        }
    }
    MenuDivider {
        visible: menu.isReusable
    }
    MenuItem {
        visible: menu.isReusable
        text: qsTr("Use Seed")
        symbol: "drop"
        onTriggered: menu.item.useSeed()
    }
    MenuItem {
        visible: menu.isReusable
        text: qsTr("Use Settings")
        symbol: "gearshape.arrow.triangle.2.circlepath"
        onTriggered: menu.item.useSettings()
    }
    MenuDivider {
        visible: menu.isReusable && menu.ofLibrary && menu.isPicture
    }
    MenuItem {
        visible: menu.isReusable && menu.ofLibrary && menu.isPicture
        text: qsTr("Use as Starting Image")
        symbol: "photo.on.rectangle.angled"
        onTriggered: menu.item.useAsStartingImage()
    }
    MenuItem {
        visible: menu.isReusable && menu.ofLibrary && menu.isPicture
        text: qsTr("Use as Control")
        symbol: "squareshape.squareshape.dashed"
        onTriggered: menu.item.useAsControl()
    }
    MenuDivider {
        visible: menu.ofLibrary || menu.isReportable
    }
    MenuItem {
        visible: menu.isReportable
        text: qsTr("Report")
        symbol: "hand.raised"
        onTriggered: menu.item.report()
    }
    MenuItem {
        visible: menu.ofLibrary
        text: qsTr("Select")
        symbol: "checkmark.circle"
        onTriggered: menu.selectRequested()
    }
    MenuItem {
        visible: menu.ofLibrary
        text: qsTr("Show in Folder")
        symbol: "folder"
        onTriggered: menu.item.showInFolder()
    }
    MenuDivider {}
    Menu {
        enabled: menu.isFound
        title: qsTr("Share...")
        symbol: "square.and.arrow.up"

        MenuItem {
            text: menu.isPicture ? qsTr("Copy Picture") : qsTr("Copy Video")
            symbol: "doc.on.doc"
            onTriggered: menu.item.copy()
        }
        MenuItem {
            text: qsTr("Copy Text")
            symbol: "character.textbox"
            onTriggered: menu.item.copyText()
        }
        MenuItem {
            text: qsTr("Save As...")
            symbol: "square.and.arrow.up"
            onTriggered: menu.item.saveAs()
        }
        MenuItem {
            text: qsTr("E-Mail")
            symbol: "text.bubble"
            onTriggered: menu.item.sendByMail()
        }
    }
    MenuItem {
        visible: menu.isPicture
        enabled: menu.isFound
        text: qsTr("Set Desktop Picture")
        symbol: "menubar.dock.rectangle"
        onTriggered: menu.item.setDesktopPicture()
    }
    MenuDivider {
        visible: menu.item.isOwn
    }
    MenuItem {
        visible: menu.item.isOwn && menu.item.published
        enabled: !menu.item.working
        text: qsTr("Remove From Public Feed")
        symbol: "xmark.circle"
        destructive: true
        onTriggered: menu.item.withdraw()
    }
    MenuItem {
        visible: menu.item.isOwn && menu.item.isLocal && !menu.item.published
        enabled: !menu.item.working
        text: qsTr("Publish to Feed")
        symbol: "arrow.up"
        onTriggered: menu.item.publish()
    }
    MenuItem {
        visible: menu.ofLibrary
        enabled: !menu.item.working
        text: qsTr("Delete")
        symbol: "trash.fill"
        destructive: true
        onTriggered: menu.deleteRequested()
    }
}

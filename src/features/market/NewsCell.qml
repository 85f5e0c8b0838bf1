pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Market
import Tindrel.Services
import Tindrel.Ui

// An article: its picture or video, where it comes from and how old it is, the headline and the beginning. It opens
// over the page.
Button {
    id: card

    required property string headline
    required property string summary
    required property string site
    required property string age
    required property url url
    required property url imageURL

    property bool inView: false
    property LinkPreview preview: null // for an article that brings no picture

    // Once for each time that it comes into view, and not for those that only fly by.
    Timer {
        running: card.inView && String(card.imageURL) === ""
        interval: 200
        onTriggered: card.preview = Market.previewOf(card.url)
    }
    onUrlChanged: preview = null

    look: Button.Cell
    radius: 7
    padding: 0
    horizontalPadding: 0
    Accessible.name: headline
    onClicked: Presenter.showWebsite(url)

    contentItem: ColumnLayout {
        spacing: Theme.spacing

        NewsMedia {
            video: card.preview?.video ?? ""
            image: String(card.imageURL) !== "" ? card.imageURL : card.preview?.image ?? ""
            plays: card.inView && !Presenter.covered
            Layout.fillWidth: true
            Layout.preferredHeight: 222
        }
        RowLayout {
            spacing: 6

            Picture {
                visible: String(source) !== "" && status !== Image.Error
                source: card.preview?.icon ?? ""
                hasGround: false
                Layout.preferredWidth: 15
                Layout.preferredHeight: 15
            }
            Label {
                text: card.site + " • " + card.age
                weight: Font.Light
                color: Theme.secondary
                elide: Text.ElideRight
                Layout.fillWidth: true
            }
        }
        Label {
            text: card.headline
            type: Type.Title3
            weight: Font.Light
            wrapMode: Text.Wrap
            Layout.fillWidth: true
        }
        Label {
            text: card.summary
            type: Type.Caption
            color: Theme.secondary
            wrapMode: Text.Wrap
            elide: Text.ElideRight
            maximumLineCount: 3
            Layout.fillWidth: true
            Layout.bottomMargin: Theme.padding
        }
    }
}

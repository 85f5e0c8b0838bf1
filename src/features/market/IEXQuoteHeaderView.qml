import QtQuick
import QtQuick.Layouts
import Tindrel.Market
import Tindrel.Ui

// Who it is, what a share costs, and the heart.
RowLayout {
    id: header

    required property Ticker ticker
    readonly property var details: ticker.details
    readonly property color changeColor: ColorIndicator.colorOf(details.colorIndicator)

    spacing: Theme.padding

    IEXTickerImage {
        source: header.ticker.logo
    }

    ColumnLayout {
        spacing: 2
        Layout.fillWidth: true

        Label {
            visible: text !== ""
            text: header.details.quoteName
            type: Type.Title2
            design: Type.Serif
            weight: Font.Normal
            elide: Text.ElideRight
            Layout.fillWidth: true
        }
        Label {
            text: header.ticker.symbol + (header.details.exchange ? " • " + header.details.exchange : "")
            color: Theme.secondary
            elide: Text.ElideRight
            Layout.fillWidth: true
        }
    }

    ColumnLayout {
        spacing: 0

        RowLayout {
            spacing: 0
            Layout.alignment: Qt.AlignRight

            FavoriteTickerButton {
                ticker: header.ticker
            }
            Label {
                visible: text !== ""
                text: header.details.price
                type: Type.Title2
                weight: Font.Normal
                color: header.changeColor
                elide: Text.ElideRight
                Layout.maximumWidth: header.width / 3
            }
        }
        Label {
            visible: header.details.hasQuote
            text: header.details.change
            type: Type.Headline
            weight: Font.Light
            color: header.changeColor
            elide: Text.ElideRight
            Layout.maximumWidth: header.width / 3
            Layout.alignment: Qt.AlignRight
        }
    }
}

pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Market
import Tindrel.Ui

// What the company does, and where it is.
ColumnLayout {
    id: company

    required property Ticker ticker
    readonly property var details: ticker.details

    spacing: Theme.padding

    RowLayout {
        spacing: Theme.padding

        IEXTickerImage {
            source: company.ticker.logo
        }
        ColumnLayout {
            spacing: 2

            Label {
                text: company.details.companyName
                type: Type.Title2
                weight: Font.Normal
                elide: Text.ElideRight
                Layout.fillWidth: true
            }
            Label {
                text: company.ticker.symbol
                type: Type.Headline
                weight: Font.Light
            }
        }
    }
    Label {
        visible: text !== ""
        text: company.details.companyDescription
        color: Theme.secondary
        wrapMode: Text.Wrap
        Layout.fillWidth: true
    }
    GridLayout {
        columns: company.width < 900 ? 1 : 2
        columnSpacing: 2 * Theme.largeRadius
        rowSpacing: Theme.padding
        Layout.fillWidth: true

        Repeater {
            model: 2 // what they hold changes, they stay

            ColumnLayout {
                id: block

                required property int index

                spacing: Theme.padding
                Layout.fillWidth: true
                Layout.preferredWidth: 1 // both alike
                Layout.alignment: Qt.AlignTop

                Divider {
                    Layout.fillWidth: true
                }
                DictionaryList {
                    rows: block.index === 0 ? company.details.classification : company.details.contact
                    Layout.fillWidth: true
                }
            }
        }
    }
}

pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Market
import Tindrel.Ui

// What is known about one symbol: its price, a chart, key figures, news, the dividend and the company. It stays from
// one symbol to the next, and begins at the top each time.
Flickable {
    id: page

    objectName: "tickerPage"

    readonly property Ticker ticker: Market.ticker
    readonly property var details: ticker.details
    // Why figures from before still stand: said once for all of them.
    readonly property string outdated: {
        const view = [research, prices].find(view => view.ready && view.failed);
        return view ? view.failure + " " + view.error : "";
    }
    // Without a connection neither comes, and the first of them says so for both.
    readonly property bool nothingCame: !research.ready && research.failed && !prices.ready && prices.failed

    contentHeight: column.height
    topMargin: PageMargins.top
    bottomMargin: PageMargins.bottom + Theme.largeRadius
    boundsBehavior: Flickable.StopAtBounds

    onTickerChanged: contentY = -topMargin

    FollowFocus { flickable: page }

    ColumnLayout {
        id: column

        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(page.width - 2 * Theme.padding, 1440)
        spacing: Theme.largeRadius

        IEXQuoteHeaderView {
            visible: !page.ticker.unknown
            ticker: page.ticker
            Layout.fillWidth: true
            Layout.topMargin: Theme.padding
        }

        Label {
            visible: page.ticker.unknown
            text: qsTr("Nothing is listed as %1.").arg(page.ticker.symbol)
            type: Type.Title3
            color: Theme.secondary
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            Layout.fillWidth: true
            Layout.topMargin: page.height / 3
        }

        RowLayout {
            visible: page.outdated !== ""
            spacing: Theme.padding
            Layout.fillWidth: true

            Label {
                text: page.outdated
                color: Theme.secondary
                wrapMode: Text.Wrap
                Accessible.role: Accessible.AlertMessage
                Accessible.name: text
                Layout.fillWidth: true
            }
            Button {
                text: qsTr("Try Again")
                symbol: "arrow.clockwise"
                onClicked: page.ticker.refresh()
            }
        }

        LoadedView {
            id: prices

            visible: !page.ticker.unknown
            loading: page.ticker.prices
            failure: page.nothingCame ? research.failure : qsTr("The prices could not be loaded.")
            saysFailure: !ready
            onRetried: page.ticker.refresh()
            skeleton: Rectangle {
                anchors.fill: parent
                radius: 18
                color: Theme.lightGray
            }
            Layout.fillWidth: true
            Layout.preferredHeight: 400

            CandleChart {
                anchors.fill: parent
                chart: page.ticker.chart
            }
        }

        LoadedView {
            id: research

            visible: !page.ticker.unknown
            loading: page.ticker.research
            failure: qsTr("What is known about %1 could not be loaded.").arg(page.ticker.symbol)
            saysFailure: !ready && !page.nothingCame
            shownEnd: page.contentY + page.height - y
            Layout.fillWidth: true
            Layout.preferredHeight: loading.ready ? sections.implicitHeight : 560

            ColumnLayout {
                id: sections

                width: parent.width
                spacing: Theme.largeRadius

                IEXQuoteBodyView {
                    visible: page.details.hasQuote
                    columnsOfRows: page.details.quote
                    Layout.fillWidth: true
                }
                NewsGridView {
                    id: news

                    visible: page.ticker.news.count > 0
                    articles: page.ticker.news
                    viewTop: page.contentY - research.y - y
                    viewHeight: page.height
                    Layout.fillWidth: true
                }
                DictionaryList { // the latest dividend
                    visible: rows.length > 0
                    rows: page.details.dividend
                    Layout.fillWidth: true
                }
                IEXCompanyView {
                    visible: page.details.hasCompany
                    ticker: page.ticker
                    Layout.fillWidth: true
                }
            }
        }
    }
}

#pragma once

#include "features/market/link_preview.h"
#include "features/market/ticker.h"
#include "services/qml_instance.h"
#include "services/router.h"

#include <QNetworkAccessManager>

namespace tindrel
{

// Which symbol's page is open. A symbol that is returned to shows at once what was known, and is asked for
// anew.
//
//   Market.ticker.details.companyName
class Market : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(tindrel::Ticker *ticker READ ticker NOTIFY tickerChanged)

public:
    Market(Network &network, Router &router, QObject *parent = nullptr);
    static Market *create(QQmlEngine *engine, QJSEngine *);

    Ticker *ticker() const { return m_ticker; }

    // What an article's page offers, fetched once; none for what is no address on the web.
    Q_INVOKABLE tindrel::LinkPreview *previewOf(const QUrl &page);

signals:
    void tickerChanged();

private:
    void followRoute();
    void showTitle();

    Network &m_network;
    Router &m_router;
    QHash<QString, Ticker *> m_tickers;
    Ticker *m_ticker = nullptr;
    QNetworkAccessManager m_web; // of its own: pages get neither a token nor cookies
    QHash<QUrl, LinkPreview *> m_previews;
};

} // namespace tindrel

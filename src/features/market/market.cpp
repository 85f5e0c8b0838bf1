#include "features/market/market.h"

#include "core/web_address.h"
#include "services/network.h"

namespace tindrel
{

Market::Market(Network &network, Router &router, QObject *parent)
    : QObject(parent)
    , m_network(network)
    , m_router(router)
{
    connect(&router, &Router::routeChanged, this, &Market::followRoute);
    connect(&router, &Router::reopened, this, &Market::followRoute);
    connect(&network.session, &Session::ended, this, [this] {
        for (Ticker *ticker : std::as_const(m_tickers))
            ticker->forget();
    });
    followRoute();
}

Market *Market::create(QQmlEngine *engine, QJSEngine *)
{
    return new Market(*provided<Network>(engine), *provided<Router>(engine));
}

void Market::followRoute()
{
    const auto *page = m_router.routeAs<routes::Asset>();
    if (!page)
        return;
    Ticker *&ticker = m_tickers[page->ticker];
    if (!ticker) {
        ticker = new Ticker(page->ticker, m_network, this);
        connect(ticker, &Ticker::researchChanged, this, &Market::showTitle);
    }
    m_ticker = ticker;
    ticker->refresh();
    showTitle();
    emit tickerChanged();
}

LinkPreview *Market::previewOf(const QUrl &page)
{
    if (!webAddress(page.toString()))
        return nullptr;
    LinkPreview *&preview = m_previews[page];
    if (!preview) {
        preview = new LinkPreview(page, m_web, this);
        connect(preview, &LinkPreview::failed, this, [this, page] { m_previews.take(page)->deleteLater(); });
    }
    return preview;
}

void Market::showTitle()
{
    const auto *page = m_router.routeAs<routes::Asset>();
    if (page && m_ticker && page->ticker == m_ticker->symbol())
        m_router.setTitle(m_ticker->symbol(), m_ticker->details().toMap().value("companyName").toString());
}

} // namespace tindrel

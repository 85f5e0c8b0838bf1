#include "features/market/ticker.h"

#include "core/setting.h"
#include "features/market/figures.h"
#include "features/market/price_chart.h"
#include "services/network.h"

namespace tindrel
{

// By account and symbol: what the user has pressed. Until then the service's word counts.
static const Setting<QMap<QString, QMap<QString, bool>>> favoriteTickers{"favorite_tickers"};

static QVariant age(const News::Global &article)
{
    return ageText(article.publishDate, QDateTime::currentDateTimeUtc());
}

// The answer to a question about the symbol. One that the service doesn't know has nothing to tell.
template <typename T>
static QCoro::Task<T> answerTo(RequestClient &client, Request question)
{
    try {
        co_return co_await client.request<T>(question);
    } catch (const RequestError &error) {
        if (error.status() != 404)
            throw;
    }
    co_return T();
}

Ticker::Ticker(QString symbol, Network &network, QObject *parent)
    : QObject(parent)
    , m_symbol(std::move(symbol))
    , m_network(network)
    , m_news({{"age", age},
              {"site", [](const News::Global &article) { return News::siteName(article.source); }}})
{
    forget();
    connect(&m_research, &Loading::changed, this, &Ticker::takeResearch);
    connect(&m_bars, &Loading::changed, this, &Ticker::takePrices);
    for (const Loading *loading : {static_cast<Loading *>(&m_research), static_cast<Loading *>(&m_bars)})
        connect(loading, &Loading::changed, this, &Ticker::unknownChanged);
    connect(&m_minute, &QTimer::timeout, &m_news, &RecordList<News::Global>::recompute); // the articles' ages
    m_minute.start(std::chrono::minutes(1));
    connect(&network.session, &Session::userChanged, this, &Ticker::favoriteChanged);
    favoriteTickers.onChange(this, [this] { emit favoriteChanged(); });
}

void Ticker::forget()
{
    const QStringList symbol{m_symbol};
    const Request research = Request::get("/v1/research/stock/{symbol}", symbol);
    const Request bars = Request::get("/v1/brokerage/stock/{symbol}/bars", symbol)
                             .query("timeframe", nameOf(Alpaca::Timeframe::daily))
                             .needsToken();
    const Request snapshot = Request::get("/v1/brokerage/stock/{symbol}/snapshot", symbol).needsToken();
    RequestClient &client = m_network.client;
    m_research.setFetch([&client, research] { return answerTo<TickerComposite::Global>(client, research); });
    m_bars.setFetch([&client, bars] { return answerTo<ALPBars>(client, bars); });
    m_snapshot.setFetch([&client, snapshot] { return answerTo<ALPSnapshot>(client, snapshot); });
}

void Ticker::refresh()
{
    const auto ask = [](auto &loader) {
        if (!loader.active())
            loader.refresh();
    };
    ask(m_research);
    ask(m_bars);
    ask(m_snapshot);
}

void Ticker::takeResearch()
{
    const TickerComposite::Global research = m_research.value().value_or(TickerComposite::Global());
    QList<News::Global> articles;
    if (research.news) {
        for (const IEXNews &article : *research.news)
            articles.append(article.asNewsGlobal());
    }
    m_news.show(articles);
    m_details = forQml(TickerDetails::of(research));
    emit researchChanged();
    emit favoriteChanged();
}

void Ticker::takePrices()
{
    const ALPBars page = m_bars.value().value_or(ALPBars());
    m_chart = forQml(PriceChart::of(page.bars.value_or(TolerantList<ALPBar>())));
    emit pricesChanged();
}

bool Ticker::unknown() const
{
    return m_research.value() == TickerComposite::Global() && m_bars.value() == ALPBars();
}

QUrl Ticker::logo() const
{
    return m_network.endpoints.tickerLogo(m_symbol).value_or(QUrl());
}

bool Ticker::favorite() const
{
    const auto pressed = favoriteTickers.value().value(m_network.session.userId());
    const auto &research = m_research.value();
    return pressed.value(m_symbol, research && research->favorite.value_or(false));
}

void Ticker::toggleFavorite()
{
    auto favorites = favoriteTickers.value();
    favorites[m_network.session.userId()][m_symbol] = !favorite();
    favoriteTickers.set(favorites);
}

} // namespace tindrel

#pragma once

#include "core/endpoints.h"
#include "core/if_readable.h"

namespace tindrel
{

namespace Alpaca
{

// How long a bar lasts, as it is asked for.
enum class Timeframe { minute, hourly, daily };
BOOST_DESCRIBE_ENUM(Timeframe, minute, hourly, daily)
inline constexpr std::array timeframeTexts{
    EnumText<Timeframe>{Timeframe::minute, "1Min"},
    EnumText<Timeframe>{Timeframe::hourly, "1Hour"},
    EnumText<Timeframe>{Timeframe::daily, "1Day"},
};
constexpr const auto &enumTexts(Timeframe)
{
    return timeframeTexts;
}

enum class API { broker, data };
inline QUrl baseURL(API api)
{
    const Endpoints endpoints = Endpoints::current();
    return api == API::broker ? endpoints.broker : endpoints.brokerData;
}

} // namespace Alpaca

// What a symbol cost during a while: at its beginning, at most, at least, and at its end.
struct ALPBar {
    QDateTime t;
    double o = 0;
    double h = 0;
    double l = 0;
    double c = 0;
    IfReadable<qint64> v; // volume
    bool operator==(const ALPBar &) const = default;
};
BOOST_DESCRIBE_STRUCT(ALPBar, (), (t, o, h, l, c, v))

struct ALPBars {
    IfReadable<TolerantList<ALPBar>> bars;
    IfReadable<QString> symbol;
    IfReadable<QString> nextPageToken;
    bool operator==(const ALPBars &) const = default;

    static constexpr RenamedKey renamedKeys[] = {{"nextPageToken", "next_page_token"}};
};
BOOST_DESCRIBE_STRUCT(ALPBars, (), (bars, symbol, nextPageToken))

// The latest offer: exchange, price and size of both sides.
struct ALPQuote {
    IfReadable<QString> t;
    IfReadable<QString> ax;
    IfReadable<double> ap;
    IfReadable<qint64> latestQuoteAs;
    IfReadable<QString> bx;
    IfReadable<double> bp;
    IfReadable<qint64> bs;
    IfReadable<TolerantList<QString>> c;
    bool operator==(const ALPQuote &) const = default;

    static constexpr RenamedKey renamedKeys[] = {{"latestQuoteAs", "as"}};
};
BOOST_DESCRIBE_STRUCT(ALPQuote, (), (t, ax, ap, latestQuoteAs, bx, bp, bs, c))

// The latest trade: exchange, price, size, conditions, identifier and tape.
struct ALPTrade {
    IfReadable<QString> t;
    IfReadable<QString> x;
    IfReadable<double> p;
    IfReadable<qint64> s;
    IfReadable<TolerantList<QString>> c;
    IfReadable<qint64> i;
    IfReadable<QString> z;
    bool operator==(const ALPTrade &) const = default;
};
BOOST_DESCRIBE_STRUCT(ALPTrade, (), (t, x, p, s, c, i, z))

struct ALPSnapshot {
    IfReadable<QString> symbol;
    IfReadable<ALPTrade> latestTrade;
    IfReadable<ALPQuote> latestQuote;
    IfReadable<ALPBar> minuteBar;
    IfReadable<ALPBar> dailyBar;
    IfReadable<ALPBar> prevDailyBar;
    bool operator==(const ALPSnapshot &) const = default;
};
BOOST_DESCRIBE_STRUCT(ALPSnapshot, (), (symbol, latestTrade, latestQuote, minuteBar, dailyBar, prevDailyBar))

} // namespace tindrel

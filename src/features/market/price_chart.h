#pragma once

#include "records/market/bars.h"

namespace tindrel
{

// Where everything in a chart of daily prices stands: shares of its width from the left, and of its height
// from the top.
struct PriceChart {
    struct Candle {
        qint64 id = 0; // its day
        double place = 0;
        double high = 0;
        double low = 0;
        double top = 0; // of the body, from the opening price to the closing one
        double bottom = 0;
        bool rises = false;
        bool operator==(const Candle &) const = default;
    };
    struct Mark {
        double place = 0;
        QString text;
        bool operator==(const Mark &) const = default;
    };

    QList<Candle> candles;
    QList<Mark> prices; // in round steps
    QList<Mark> days;

    static constexpr qsizetype mostCandles = 42;
    static PriceChart of(const QList<ALPBar> &bars); // the last of them
};
BOOST_DESCRIBE_STRUCT(PriceChart::Candle, (), (id, place, high, low, top, bottom, rises))
BOOST_DESCRIBE_STRUCT(PriceChart::Mark, (), (place, text))
BOOST_DESCRIBE_STRUCT(PriceChart, (), (candles, prices, days))

} // namespace tindrel

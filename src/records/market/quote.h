/*
 * Describes a quote in two layers: IEXPrices holds the basic prices with their times and sources,
 * and IEXQuote adds the symbol, other prices, volumes and changes. The members are all IfReadable,
 * so a quote may hold as little as a name, and code that uses it has to check each value it needs.
 * Speech takes its percentage from changePercent and its price from latestPrice, and does without
 * either one when it is empty.
 */
#pragma once

#include "core/if_readable.h"

namespace tindrel
{

// Prices with the time and the source of each.
struct IEXPrices {
    // Its JSON key is "open"; the pair that says so stands in IEXQuote and not in this struct.
    IfReadable<double> quoteOpen;
    IfReadable<QDateTime> openTime;
    IfReadable<QString> openSource;
    IfReadable<double> close;
    IfReadable<QDateTime> closeTime;
    IfReadable<QString> closeSource;
    IfReadable<double> high;
    IfReadable<QDateTime> highTime;
    IfReadable<QString> highSource;
    IfReadable<double> low;
    IfReadable<QDateTime> lowTime;
    IfReadable<QString> lowSource;
    IfReadable<double> latestPrice;
    IfReadable<QString> latestSource;
    IfReadable<QString> latestTime; // for people
    // A whole number, unlike openTime and closeTime, so it can't be compared with them directly.
    IfReadable<qint64> latestUpdate;
    IfReadable<double> latestVolume;
    bool operator==(const IEXPrices &) const = default;
};
BOOST_DESCRIBE_STRUCT(IEXPrices, (),
                      (quoteOpen, openTime, openSource, close, closeTime, closeSource, high, highTime,
                       highSource, low, lowTime, lowSource, latestPrice, latestSource, latestTime,
                       latestUpdate, latestVolume))

// One symbol's quote. `changePercent` and `ytdChange` are fractions: 0.0123 stands for 1.23 %.
struct IEXQuote : IEXPrices {
    IfReadable<QString> symbol;
    IfReadable<QString> companyName;
    IfReadable<QString> primaryExchange;
    IfReadable<QString> calculationPrice;
    IfReadable<double> iexRealtimePrice;
    IfReadable<double> iexRealtimeSize;
    IfReadable<QDateTime> iexLastUpdated;
    IfReadable<double> delayedPrice;
    IfReadable<QDateTime> delayedPriceTime;
    IfReadable<double> oddLotDelayedPrice;
    IfReadable<QDateTime> oddLotDelayedPriceTime;
    IfReadable<double> extendedPrice;
    IfReadable<double> extendedChange;
    IfReadable<double> extendedChangePercent;
    IfReadable<QDateTime> extendedPriceTime;
    IfReadable<double> previousClose;
    IfReadable<double> previousVolume;
    IfReadable<double> change;
    // Multiplied by 100 for speech, with the sign turned into a word: -0.008 is spoken as "down
    // 0.8%".
    IfReadable<double> changePercent;
    IfReadable<double> volume;
    IfReadable<double> iexMarketPercent;
    IfReadable<double> iexVolume;
    IfReadable<double> avgTotalVolume;
    IfReadable<double> iexBidPrice;
    IfReadable<double> iexBidSize;
    IfReadable<double> iexAskPrice;
    IfReadable<double> iexAskSize;
    IfReadable<double> iexOpen;
    IfReadable<QDateTime> iexOpenTime;
    IfReadable<double> iexClose;
    IfReadable<QDateTime> iexCloseTime;
    IfReadable<double> marketCap;
    IfReadable<double> peRatio;
    IfReadable<double> week52High;
    IfReadable<double> week52Low;
    // A fraction as well, though its name doesn't mention a percentage.
    IfReadable<double> ytdChange;
    IfReadable<QDateTime> lastTradeTime;
    // Empty when not known, so testing the member alone doesn't tell whether the market is open.
    IfReadable<bool> isUSMarketOpen;
    // Compares the inherited prices too, as a defaulted comparison includes the base.
    bool operator==(const IEXQuote &) const = default;

    // Empty when the symbol could not be read, so it can't serve as a key without a check.
    std::optional<QString> id() const { return symbol; }

    // Renames a member that is declared in the base IEXPrices.
    static constexpr RenamedKey renamedKeys[] = {{"quoteOpen", "open"}};
};
// Without the base in the second argument, reflection on IEXQuote would miss the inherited prices,
// latestPrice among them.
BOOST_DESCRIBE_STRUCT(IEXQuote, (IEXPrices),
                      (symbol, companyName, primaryExchange, calculationPrice, iexRealtimePrice,
                       iexRealtimeSize, iexLastUpdated, delayedPrice, delayedPriceTime, oddLotDelayedPrice,
                       oddLotDelayedPriceTime, extendedPrice, extendedChange, extendedChangePercent,
                       extendedPriceTime, previousClose, previousVolume, change, changePercent, volume,
                       iexMarketPercent, iexVolume, avgTotalVolume, iexBidPrice, iexBidSize, iexAskPrice,
                       iexAskSize, iexOpen, iexOpenTime, iexClose, iexCloseTime, marketCap, peRatio,
                       week52High, week52Low, ytdChange, lastTradeTime, isUSMarketOpen))

} // namespace tindrel

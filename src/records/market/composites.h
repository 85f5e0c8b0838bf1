/*
 * Bundles the single market records into larger ones: all that is known about a symbol, the part
 * of it that a briefing speaks about, and a view of the whole market. The parts are IfReadable, so
 * a bundle stays usable when some of them could not be read. The two bundles that can be spoken
 * build their scripts from their own parts in speechVariants. Two structs are called Global and
 * are told apart by their namespaces alone.
 */
#pragma once

#include "records/market/company.h"
#include "records/market/events.h"
#include "records/market/macro.h"
#include "records/market/news.h"
#include "records/market/quote.h"
#include "records/market/statements.h"
#include "records/speech.h"

#include <QRandomGenerator>

namespace tindrel
{

namespace TickerComposite
{

// What is known about one symbol.
struct Global {
    IfReadable<IEXQuote> quote;
    IfReadable<IEXCompany> company;
    // An entry that is no dividend at all is dropped from the list, while one with a single odd
    // value stays and loses just that value.
    IfReadable<TolerantList<IEXDividend>> dividends;
    IfReadable<IEXFinancials> financials;
    IfReadable<IEXIncomeStatement> income;
    IfReadable<TolerantList<IEXNews>> news;
    IfReadable<TolerantList<QString>> peers;
    IfReadable<TolerantList<IEXSplit>> splits;
    IfReadable<IEXStats> stats;
    // Has three states: true, false and not known. Testing the member itself asks whether it is
    // known, not whether it is true.
    IfReadable<bool> favorite;
    bool operator==(const Global &) const = default;
};
BOOST_DESCRIBE_STRUCT(Global, (),
                      (quote, company, dividends, financials, income, news, peers, splits, stats, favorite))

// What a briefing about it says.
struct Micro {
    IfReadable<TolerantList<QString>> speechResponse;
    IfReadable<IEXQuote> quote;
    IfReadable<IEXCompany> company;
    IfReadable<TolerantList<IEXNews>> news;
    IfReadable<IEXStats> stats;
    bool operator==(const Micro &) const = default;

    // Takes the generator by reference, so the draws advance the caller's own sequence.
    QList<Speech::Script> speechVariants(QRandomGenerator &random) const;
};
BOOST_DESCRIBE_STRUCT(Micro, (), (speechResponse, quote, company, news, stats))

} // namespace TickerComposite

namespace MacroComposite
{

// The whole market at a glance.
struct Global {
    IfReadable<TolerantList<QString>> speechResponse;
    IfReadable<TolerantList<IEXQuote>> mostActive;
    // Spoken in the order of the list: the first two entries are named, and without a name for the
    // first nothing is said.
    IfReadable<TolerantList<IEXQuote>> gainers;
    IfReadable<TolerantList<IEXQuote>> losers;
    IfReadable<TolerantList<IEXQuote>> volume;
    IfReadable<TolerantList<IEXSectorPerformance>> sectorPerformances;
    IfReadable<TolerantList<IEXMarketVolume>> marketVolumes;
    IfReadable<TolerantList<IEXGDP>> gdps;
    IfReadable<TolerantList<IEXCPI>> cpis;
    bool operator==(const Global &) const = default;

    std::optional<double> totalSectorPerformance() const;
    QList<Speech::Script> speechVariants(QRandomGenerator &random) const;
};
BOOST_DESCRIBE_STRUCT(Global, (),
                      (speechResponse, mostActive, gainers, losers, volume, sectorPerformances, marketVolumes,
                       gdps, cpis))

} // namespace MacroComposite
} // namespace tindrel

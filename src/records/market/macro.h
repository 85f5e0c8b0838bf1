#pragma once

#include "core/if_readable.h"

namespace tindrel
{

// One point of a series about the whole economy. Its `date` is a text, `updated` the provider's number.
struct IEXSeriesPoint {
    IfReadable<double> value;
    IfReadable<QString> id;
    IfReadable<QString> key;
    IfReadable<QString> subkey;
    IfReadable<QString> date;
    IfReadable<qint64> updated;
    bool operator==(const IEXSeriesPoint &) const = default;
};
BOOST_DESCRIBE_STRUCT(IEXSeriesPoint, (), (value, id, key, subkey, date, updated))

struct IEXCPI : IEXSeriesPoint { // consumer prices
    bool operator==(const IEXCPI &) const = default;
};
BOOST_DESCRIBE_STRUCT(IEXCPI, (IEXSeriesPoint), ())

struct IEXGDP : IEXSeriesPoint { // gross domestic product
    bool operator==(const IEXGDP &) const = default;
};
BOOST_DESCRIBE_STRUCT(IEXGDP, (IEXSeriesPoint), ())

// One trading venue's share of the day.
struct IEXMarketVolume {
    QString mic;
    QString tapeID;
    QString venueName;
    qint64 volume = 0;
    qint64 tapeA = 0;
    qint64 tapeB = 0;
    qint64 tapeC = 0;
    double marketPercent = 0;
    QDateTime lastUpdated;
    bool operator==(const IEXMarketVolume &) const = default;

    static constexpr RenamedKey renamedKeys[] = {{"tapeID", "tapeId"}};
};
BOOST_DESCRIBE_STRUCT(IEXMarketVolume, (),
                      (mic, tapeID, venueName, volume, tapeA, tapeB, tapeC, marketPercent, lastUpdated))

struct IEXSectorPerformance {
    QString type;
    QString name;
    double performance = 0;
    QDateTime lastUpdated;
    bool operator==(const IEXSectorPerformance &) const = default;
};
BOOST_DESCRIBE_STRUCT(IEXSectorPerformance, (), (type, name, performance, lastUpdated))

} // namespace tindrel

/*
 * Describes dividends and stock splits. A dividend inherits the filing fields of IEXEntry, whereas
 * a split lists its own id, key and subkey and has its `updated` as a number, so the two can't be
 * handled through a common base.
 */
#pragma once

#include "records/market/entry.h"

namespace tindrel
{

// The dates of an event are texts for people; only those of its entry are points in time.
struct IEXDividend : IEXEntry {
    // Has to be a number in JSON: the text "0.2" leaves it empty.
    IfReadable<double> amount;
    IfReadable<QString> currency;
    IfReadable<QString> declaredDate;
    IfReadable<QString> dividendDescription;
    IfReadable<QString> exDate;
    IfReadable<QString> flag;
    IfReadable<QString> frequency;
    IfReadable<QString> paymentDate;
    IfReadable<QString> recordDate;
    IfReadable<qint64> refid;
    IfReadable<QString> symbol;
    bool operator==(const IEXDividend &) const = default;

    static constexpr RenamedKey renamedKeys[] = {{"dividendDescription", "description"}};
};
// Naming the base lets reflection reach id, key, subkey, date and updated, which would otherwise
// be neither read nor written.
BOOST_DESCRIBE_STRUCT(IEXDividend, (IEXEntry),
                      (amount, currency, declaredDate, dividendDescription, exDate, flag, frequency,
                       paymentDate, recordDate, refid, symbol))

struct IEXSplit {
    IfReadable<QString> declaredDate;
    IfReadable<QString> splitDescription;
    IfReadable<QString> exDate;
    IfReadable<double> fromFactor;
    // Read as delivered; nothing here derives it from the two factors.
    IfReadable<double> ratio;
    IfReadable<qint64> refid;
    IfReadable<QString> symbol;
    IfReadable<double> toFactor;
    IfReadable<QString> id;
    IfReadable<QString> key;
    IfReadable<QString> subkey;
    IfReadable<double> updated; // as the number that it is
    bool operator==(const IEXSplit &) const = default;

    static constexpr RenamedKey renamedKeys[] = {{"splitDescription", "description"}};
};
BOOST_DESCRIBE_STRUCT(IEXSplit, (),
                      (declaredDate, splitDescription, exDate, fromFactor, ratio, refid, symbol, toFactor, id,
                       key, subkey, updated))

} // namespace tindrel

/*
 * Holds records of who owns a company's shares: funds, institutions and insiders. They are
 * independent structs without a common base, and fields of the same name can differ in type
 * between them. Many members are plain values and not IfReadable, so an empty text or a 0 in them
 * can't be told from a value that was never set.
 */
#pragma once

#include "core/if_readable.h"

namespace tindrel
{

// Who holds a company's shares. The two kinds differ in what `reportDate` is and in its key.
struct IEXFundOwnership {
    QString symbol;
    QString id;
    // The initial 0 matters for records built in code, where a bare qint64 could hold an
    // indeterminate value.
    qint64 adjHolding = 0;
    qint64 adjMv = 0;
    QString entityProperName;
    QDateTime reportDate;
    qint64 reportedHolding = 0;
    qint64 reportedMv = 0;
    QDateTime updated;
    bool operator==(const IEXFundOwnership &) const = default;

    // Only the fund record needs this pair; the institutional one uses the member's own name as
    // its key.
    static constexpr RenamedKey renamedKeys[] = {{"reportDate", "report_date"}};
};
BOOST_DESCRIBE_STRUCT(IEXFundOwnership, (),
                      (symbol, id, adjHolding, adjMv, entityProperName, reportDate, reportedHolding,
                       reportedMv, updated))

struct IEXInstitutionalOwnership {
    QString symbol;
    QString id;
    qint64 adjHolding = 0;
    qint64 adjMv = 0;
    QString entityProperName;
    // A whole number here but a QDateTime in IEXFundOwnership, so the two can't be compared
    // without a conversion.
    qint64 reportDate = 0;
    QString filingDate;
    qint64 reportedHolding = 0;
    QDateTime date;
    QDateTime updated;
    bool operator==(const IEXInstitutionalOwnership &) const = default;
};
BOOST_DESCRIBE_STRUCT(IEXInstitutionalOwnership, (),
                      (symbol, id, adjHolding, adjMv, entityProperName, reportDate, filingDate,
                       reportedHolding, date, updated))

// Insiders: who they are, what they traded in all, and each trade.
struct IEXInsiderRoster {
    QString entityName;
    qint64 position = 0;
    QDateTime reportDate;
    bool operator==(const IEXInsiderRoster &) const = default;
};
BOOST_DESCRIBE_STRUCT(IEXInsiderRoster, (), (entityName, position, reportDate))

struct IEXInsiderSummary {
    QString fullName;
    // Empty means not known, which differs from a net of 0. Nothing here derives it from
    // totalBought and totalSold.
    IfReadable<qint64> netTransacted;
    IfReadable<QString> reportedTitle;
    QString symbol;
    IfReadable<qint64> totalBought;
    IfReadable<qint64> totalSold;
    QString id;
    QString key;
    QString subkey;
    QDateTime date;
    QDateTime updated;
    bool operator==(const IEXInsiderSummary &) const = default;
};
BOOST_DESCRIBE_STRUCT(IEXInsiderSummary, (),
                      (fullName, netTransacted, reportedTitle, symbol, totalBought, totalSold, id, key,
                       subkey, date, updated))

struct IEXInsiderTransaction {
    QString directIndirect;
    // Dates come in three forms in this record: a number here, texts in filingDate and
    // transactionDate, and points in time in date and updated.
    qint64 effectiveDate = 0;
    QString filingDate;
    QString fullName;
    bool is10B51 = false;
    qint64 postShares = 0;
    IfReadable<QString> reportedTitle;
    QString symbol;
    QString transactionCode;
    QString transactionDate;
    // Can be empty, unlike transactionShares, so check it before multiplying the two.
    IfReadable<double> transactionPrice;
    qint64 transactionShares = 0;
    IfReadable<qint64> transactionValue;
    QString id;
    QString key;
    QString subkey;
    QDateTime date;
    QDateTime updated;
    // This and the two members below are separate from transactionPrice, transactionShares and
    // transactionValue, and nothing here keeps the two sets equal.
    IfReadable<double> tranPrice;
    qint64 tranShares = 0;
    IfReadable<qint64> tranValue;
    bool operator==(const IEXInsiderTransaction &) const = default;

    // Differs from the member only in the case of one letter, which is enough for a JSON key not
    // to match.
    static constexpr RenamedKey renamedKeys[] = {{"is10B51", "is10b51"}};
};
BOOST_DESCRIBE_STRUCT(IEXInsiderTransaction, (),
                      (directIndirect, effectiveDate, filingDate, fullName, is10B51, postShares,
                       reportedTitle, symbol, transactionCode, transactionDate, transactionPrice,
                       transactionShares, transactionValue, id, key, subkey, date, updated, tranPrice,
                       tranShares, tranValue))

} // namespace tindrel

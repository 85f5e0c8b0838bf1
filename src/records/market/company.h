/*
 * Holds flat records about a company: its profile, its key figures and what its chief executive
 * earned. The members are all wrapped in IfReadable, so a value that is missing or of the wrong
 * kind leaves that member empty and the rest intact. Each struct is followed by a
 * BOOST_DESCRIBE_STRUCT list that shows its members to reflection, and two carry a renamedKeys
 * table for JSON keys spelled differently. A new member therefore has to be declared, described
 * and, where the spelling differs, renamed.
 */
#pragma once

#include "core/if_readable.h"

namespace tindrel
{

// Any member can be empty, so test it or use value_or before reading, as quoteSentence does with
// companyName.
struct IEXCompany {
    IfReadable<QString> symbol;
    IfReadable<QString> companyName;
    IfReadable<QString> exchange;
    IfReadable<QString> industry;
    IfReadable<QString> website; // as people write it, perhaps without a scheme
    IfReadable<QString> companyDescription;
    IfReadable<QString> ceo;
    IfReadable<QString> securityName;
    IfReadable<QString> issueType;
    IfReadable<QString> sector;
    IfReadable<double> primarySicCode;
    IfReadable<double> employees;
    // Two levels of absence: the member is empty when there is no readable list, while a list that
    // was read may still have no entries.
    IfReadable<TolerantList<QString>> tags;
    IfReadable<QString> address;
    IfReadable<QString> address2;
    IfReadable<QString> state;
    IfReadable<QString> city;
    IfReadable<QString> zip;
    IfReadable<QString> country;
    IfReadable<QString> phone;
    // Compares member by member, so a new member takes part without an edit here, unlike in the
    // described list below.
    bool operator==(const IEXCompany &) const = default;

    // The member's name comes first, then its key in JSON. The first text has to match the member
    // letter for letter.
    static constexpr RenamedKey renamedKeys[] = {{"companyDescription", "description"}, {"ceo", "CEO"}};
};
// The empty parentheses are the list of base classes. A member left out of the last list still
// compiles but stays invisible to reflection.
BOOST_DESCRIBE_STRUCT(IEXCompany, (),
                      (symbol, companyName, exchange, industry, website, companyDescription, ceo,
                       securityName, issueType, sector, primarySicCode, employees, tags, address, address2,
                       state, city, zip, country, phone))

// Key statistics. The changes are fractions.
struct IEXStats {
    IfReadable<QString> companyName;
    IfReadable<double> marketcap;
    IfReadable<double> week52High;
    IfReadable<double> week52Low;
    IfReadable<double> week52HighSplitAdjustOnly;
    IfReadable<double> week52LowSplitAdjustOnly;
    IfReadable<double> week52Change;
    IfReadable<double> sharesOutstanding;
    IfReadable<double> floatingShares;
    IfReadable<double> avg10Volume;
    IfReadable<double> avg30Volume;
    IfReadable<double> day200MovingAvg;
    IfReadable<double> day50MovingAvg;
    IfReadable<double> employees;
    IfReadable<double> ttmEPS;
    IfReadable<double> ttmDividendRate;
    IfReadable<double> dividendYield;
    // The three dates are texts, so they have to be parsed before they are compared as dates.
    IfReadable<QString> nextDividendDate;
    IfReadable<QString> exDividendDate;
    IfReadable<QString> nextEarningsDate;
    IfReadable<double> peRatio;
    IfReadable<double> beta;
    // A fraction in spite of its name, like the other percent changes below: 0.05 stands for 5 %.
    IfReadable<double> maxChangePercent;
    IfReadable<double> year5ChangePercent;
    IfReadable<double> year2ChangePercent;
    IfReadable<double> year1ChangePercent;
    IfReadable<double> ytdChangePercent;
    IfReadable<double> month6ChangePercent;
    IfReadable<double> month3ChangePercent;
    IfReadable<double> month1ChangePercent;
    IfReadable<double> day30ChangePercent;
    IfReadable<double> day5ChangePercent;
    bool operator==(const IEXStats &) const = default;

    // JSON keys are case-sensitive, so week52High would not be found under "week52high" without
    // its pair. "float" is a C++ keyword and can't name a member at all.
    static constexpr RenamedKey renamedKeys[] = {
        {"week52High", "week52high"},
        {"week52Low", "week52low"},
        {"week52HighSplitAdjustOnly", "week52highSplitAdjustOnly"},
        {"week52LowSplitAdjustOnly", "week52lowSplitAdjustOnly"},
        {"week52Change", "week52change"},
        {"floatingShares", "float"},
    };
};
BOOST_DESCRIBE_STRUCT(IEXStats, (),
                      (companyName, marketcap, week52High, week52Low, week52HighSplitAdjustOnly,
                       week52LowSplitAdjustOnly, week52Change, sharesOutstanding, floatingShares, avg10Volume,
                       avg30Volume, day200MovingAvg, day50MovingAvg, employees, ttmEPS, ttmDividendRate,
                       dividendYield, nextDividendDate, exDividendDate, nextEarningsDate, peRatio, beta,
                       maxChangePercent, year5ChangePercent, year2ChangePercent, year1ChangePercent,
                       ytdChangePercent, month6ChangePercent, month3ChangePercent, month1ChangePercent,
                       day30ChangePercent, day5ChangePercent))

// What a chief executive earned in a year.
struct IEXCeoCompensation {
    IfReadable<QString> symbol;
    IfReadable<QString> name;
    IfReadable<QString> companyName;
    IfReadable<QString> location;
    IfReadable<qint64> salary;
    IfReadable<qint64> bonus;
    IfReadable<qint64> stockAwards;
    IfReadable<qint64> optionAwards;
    IfReadable<qint64> nonEquityIncentives;
    IfReadable<qint64> pensionAndDeferred;
    IfReadable<qint64> otherComp;
    // Read like the other amounts; nothing here adds up the parts, so it need not equal their sum.
    IfReadable<qint64> total;
    IfReadable<QString> year;
    bool operator==(const IEXCeoCompensation &) const = default;
};
BOOST_DESCRIBE_STRUCT(IEXCeoCompensation, (),
                      (symbol, name, companyName, location, salary, bonus, stockAwards, optionAwards,
                       nonEquityIncentives, pensionAndDeferred, otherComp, total, year))

} // namespace tindrel

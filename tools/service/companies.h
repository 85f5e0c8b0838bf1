#pragma once

#include "records/market/bars.h"

#include <array>
#include <span>

namespace tindrel::service
{

// An invented company, or a fund.
struct Company {
    const char *symbol;
    const char *name;
    const char *business; // a sentence
    const char *sector;
    const char *industry;
    const char *ceo; // none for a fund
    const char *city;
    const char *country;
    int employees;
    double shares;   // in millions
    double price;    // about what one costs
    double dividend; // a quarter; 0 for none
    int splitMonthsAgo = 0;

    bool isFund() const { return !ceo; }
};

std::span<const Company> companies();
const Company *findCompany(const QString &symbol);

// Nothing of it is stored: a day has the same bar whenever it is asked for, and today's grows until the
// exchange closes.
QList<ALPBar> dailyBars(const Company &company, const QDateTime &now); // of a year, oldest first

bool isExchangeOpen(const QDateTime &now);

} // namespace tindrel::service

#include "service/companies.h"

#include <cmath>

namespace tindrel::service
{
namespace
{

constexpr Company all[] = {
    {"ZOVRA", "Zovra Robotics", "builds small machines that tidy, sort and carry", "Technology", "Robotics",
     "Ilse Marwick", "Port Almery", "Norvia", 16'400, 812, 142, 0.24, 7},
    {"KELDI", "Keldi Foods", "bakes bread for half a continent", "Consumer Goods", "Bakeries", "Tomas Ferrow",
     "Haverling", "Norvia", 48'000, 1'240, 61, 0.41},
    {"QUORL", "Quorl Systems", "makes the clocks that keep networks in step", "Technology",
     "Network Equipment", "Anneke Dross", "Sundry Bay", "Estermark", 3'150, 96, 318, 0},
    {"MIRZO", "Mirzo Pharma", "looks for medicines against rare fevers", "Health Care", "Pharmaceuticals",
     "Dr. Pell Okonry", "Tarrow", "Estermark", 1'980, 210, 17, 0},
    {"OSKEN", "Osken Energy", "runs wind parks far out at sea", "Utilities", "Wind Power", "Runa Teasdell",
     "Cape Lorne", "Norvia", 7'700, 640, 39, 0.33},
    {"BREVA", "Breva Airlines", "flies to islands that nobody else flies to", "Industrials", "Airlines",
     "Casimir Vole", "Port Almery", "Norvia", 22'300, 450, 12, 0},
    {"HALDU", "Haldu Steel", "rolls steel for bridges and ships", "Materials", "Steel", "Greta Umber",
     "Ironford", "Estermark", 31'000, 505, 74, 0.55},
    {"YONDA", "Yonda Media", "prints maps, travel books and a weekly for hikers", "Communication",
     "Publishing", "Lio Hartsun", "Sundry Bay", "Estermark", 2'400, 88, 26, 0.1},
    {"FENNO", "Fenno Timber", "plants two trees for each that it fells", "Materials", "Forestry",
     "Aino Brackwater", "Haverling", "Norvia", 9'100, 300, 48, 0.3},
    {"PELKO", "Pelko Savings", "lends money to people who build their own house", "Finance", "Savings Banks",
     "Ober Linning", "Tarrow", "Estermark", 12'600, 930, 33, 0.28},
    {"WUNDL", "Wundl Toys", "carves animals and everything that carries them", "Consumer Goods", "Toys",
     "Marta Sills", "Ironford", "Estermark", 860, 54, 205, 0.6},
    {"NORDI", "Nordi Whole Market Fund", "owns a little of every company on this list", "Finance",
     "Index Funds", nullptr, "Cape Lorne", "Norvia", 0, 1'900, 97, 0},
};

// Hours in UTC.
const QTime opening(14, 30);
const QTime closing(21, 0);
constexpr int samplesADay = 26; // one each quarter of an hour

// Between -1 and 1, the same for the same arguments, and without any order between neighbours.
double chance(const Company &company, qint64 number, int kind)
{
    quint64 mixed = quint64(kind) + quint64(number) * 0x9E3779B97F4A7C15ULL;
    for (const char *letter = company.symbol; *letter; ++letter)
        mixed = mixed * 31 + quint64(*letter);
    mixed = (mixed ^ (mixed >> 30)) * 0xBF58476D1CE4E5B9ULL;
    mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EBULL;
    return double(mixed >> 11) / double(1ULL << 52) - 1;
}

// A wave through random heights, one each `length` days.
double wave(const Company &company, double day, double length, int kind)
{
    const double place = day / length;
    const double rest = place - std::floor(place);
    const double smooth = rest * rest * (3 - 2 * rest);
    const auto number = qint64(std::floor(place));
    return std::lerp(chance(company, number, kind), chance(company, number + 1, kind), smooth);
}

// At the end of a day.
double closingPrice(const Company &company, qint64 day)
{
    const double moves = 0.22 * wave(company, double(day), 160, 1) +
                         0.09 * wave(company, double(day), 31, 2) + 0.035 * wave(company, double(day), 6, 3) +
                         0.008 * chance(company, day, 4);
    return company.price * std::exp(moves);
}

QDate tradingDayBefore(QDate day)
{
    do
        day = day.addDays(-1);
    while (day.dayOfWeek() > 5);
    return day;
}

double inCents(double price)
{
    return std::round(price * 100) / 100;
}

// The first `samples` quarters of a day. What happens between opening and closing ends where it should.
ALPBar barOf(const Company &company, const QDate &date, int samples)
{
    const qint64 day = date.toJulianDay();
    const double before = closingPrice(company, tradingDayBefore(date).toJulianDay());
    const double open = before * (1 + 0.004 * chance(company, day, 5));
    const double close = closingPrice(company, day);
    ALPBar bar{QDateTime(date, QTime(5, 0), Qt::UTC),
               inCents(open),
               inCents(open),
               inCents(open),
               inCents(open),
               {}};
    for (int i = 1; i <= samples; ++i) {
        const double part = double(i) / samplesADay;
        const double detour = 0.02 * part * (1 - part) * 4 * wave(company, double(day) + part, 0.2, 6);
        const double price = inCents(std::lerp(open, close, part) * (1 + detour));
        bar.h = std::max(bar.h, price);
        bar.l = std::min(bar.l, price);
        bar.c = price;
    }
    const double trades = 0.004 * company.shares * 1e6 * (1 + 0.4 * chance(company, day, 7));
    bar.v = qint64(trades * samples / samplesADay);
    return bar;
}

int samplesUntil(const QDateTime &now)
{
    const int seconds = opening.secsTo(now.toUTC().time());
    return seconds < 0 ? 0 : std::min(seconds / (15 * 60) + 1, samplesADay);
}

} // namespace

std::span<const Company> companies()
{
    return all;
}

const Company *findCompany(const QString &symbol)
{
    const auto *found =
        std::ranges::find_if(all, [&](const Company &company) { return symbol == company.symbol; });
    return found == std::end(all) ? nullptr : found;
}

bool isExchangeOpen(const QDateTime &now)
{
    const QDateTime time = now.toUTC();
    return time.date().dayOfWeek() <= 5 && time.time() >= opening && time.time() < closing;
}

QList<ALPBar> dailyBars(const Company &company, const QDateTime &now)
{
    const QDate today = now.toUTC().date();
    QList<ALPBar> bars;
    for (QDate day = today.addYears(-1); day <= today; day = day.addDays(1)) {
        const int samples = day == today ? samplesUntil(now) : samplesADay;
        if (day.dayOfWeek() <= 5 && samples > 0)
            bars.append(barOf(company, day, samples));
    }
    return bars;
}

} // namespace tindrel::service

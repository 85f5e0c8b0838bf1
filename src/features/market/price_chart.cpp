#include "features/market/price_chart.h"

#include "core/formats.h"

#include <cmath>

namespace tindrel
{
namespace
{

// 1, 2 or 5 and zeros: the first that is no less than `least`.
double roundStep(double least)
{
    const double power = std::pow(10, std::floor(std::log10(least)));
    for (const double factor : {1, 2, 5}) {
        if (factor * power >= least * 0.999)
            return factor * power;
    }
    return 10 * power;
}

// From a round price below the lowest to one above the highest.
struct PriceScale {
    double step;
    double from;
    double to;

    PriceScale(double lowest, double highest)
    {
        const double span = std::max(highest - lowest, std::max(std::abs(highest), 1.0) * 0.01);
        step = roundStep(span / 5);
        from = std::floor(lowest / step) * step;
        to = std::ceil(highest / step) * step;
        if (from == to) { // a flat price lies in the middle
            from -= step;
            to += step;
        }
    }
    double place(double price) const { return (to - price) / (to - from); }
    int steps() const { return int(std::lround((to - from) / step)); }
    int decimals() const { return std::clamp(-int(std::floor(std::log10(step) + 1e-9)), 0, 4); }
};

// A daily bar belongs to its date in UTC, wherever the reader is.
QDate dayOf(const ALPBar &bar)
{
    return bar.t.toUTC().date();
}

// Half a day of room at both ends.
struct DayScale {
    QDate first;
    double length;

    DayScale(const QDate &first, const QDate &last) : first(first), length(double(first.daysTo(last)) + 1) {}
    double place(const QDate &day) const { return (double(first.daysTo(day)) + 0.5) / length; }
};

QList<PriceChart::Mark> priceMarks(const PriceScale &scale)
{
    QList<PriceChart::Mark> marks;
    for (int i = 0; i <= scale.steps(); ++i) {
        const double price = scale.from + i * scale.step;
        marks.append({scale.place(price), fixedDecimalText(price, scale.decimals())});
    }
    return marks;
}

// Mondays, or every day of a short while.
QList<PriceChart::Mark> dayMarks(const DayScale &scale, const QDate &last)
{
    const bool isShort = scale.length <= 7;
    const int step = isShort ? 1 : scale.length <= 35 ? 7 : 14;
    QDate day = isShort ? scale.first : scale.first.addDays((8 - scale.first.dayOfWeek()) % 7);
    QList<PriceChart::Mark> marks;
    for (; day <= last; day = day.addDays(step))
        marks.append({scale.place(day), monthDayText(QDateTime(day, QTime(12, 0)))});
    return marks;
}

} // namespace

PriceChart PriceChart::of(const QList<ALPBar> &bars)
{
    const QList<ALPBar> shown = bars.last(std::min(bars.size(), mostCandles));
    if (shown.isEmpty())
        return {};
    const auto [earliest, latest] = std::ranges::minmax(shown, {}, &ALPBar::t);
    const double lowest = std::ranges::min(shown, {}, &ALPBar::l).l;
    const double highest = std::ranges::max(shown, {}, &ALPBar::h).h;
    const PriceScale prices(lowest, highest);
    const DayScale days(dayOf(earliest), dayOf(latest));

    PriceChart chart{.candles = {}, .prices = priceMarks(prices), .days = dayMarks(days, dayOf(latest))};
    for (const ALPBar &bar : shown) {
        chart.candles.append({.id = dayOf(bar).toJulianDay(),
                              .place = days.place(dayOf(bar)),
                              .high = prices.place(bar.h),
                              .low = prices.place(bar.l),
                              .top = prices.place(std::max(bar.o, bar.c)),
                              .bottom = prices.place(std::min(bar.o, bar.c)),
                              .rises = bar.c > bar.o});
    }
    return chart;
}

} // namespace tindrel

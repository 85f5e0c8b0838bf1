/*
 * Turns numbers, byte counts, durations, lengths and dates into text for people. Figures are
 * rounded first and given their unit afterwards, so that the unit fits the number that is shown.
 * Dates are brought to local time and then follow either the user's locale or a fixed pattern; the
 * two stamp functions take their zone from the caller and use the C locale instead. Input that is
 * infinite or not a number is caught before it is cast to an integer.
 */
#include "core/formats.h"

#include <QLocale>
#include <QRegularExpression>
#include <QStringList>
#include <array>
#include <cmath>

namespace tindrel
{

// Rounds to a whole number. Here up means away from zero and down towards it, unlike ceiling and
// floor: -2.1 gives -3 with up, but -2 with ceiling.
static double rounded(double value, Rounding rounding)
{
    switch (rounding) {
    case Rounding::halfEven: {
        const double below = std::floor(value);
        const double rest = value - below;
        if (rest != 0.5)
            return rest < 0.5 ? below : below + 1;
        // An exact half goes to the even neighbour: 12.5 becomes 12 and 37.5 becomes 38.
        return std::fmod(below, 2) == 0 ? below : below + 1;
    }
    case Rounding::halfUp:
        // Halves go away from zero, so -2.5 becomes -3.
        return std::round(value);
    case Rounding::up:
        return value < 0 ? std::floor(value) : std::ceil(value);
    case Rounding::down:
        return std::trunc(value);
    case Rounding::ceiling:
        return std::ceil(value);
    case Rounding::floor:
        return std::floor(value);
    }
    return value;
}

double roundedToPlaces(double value, int places, Rounding rounding)
{
    // Infinite values and NaN become 0, so callers who must tell them apart have to check first.
    if (!std::isfinite(value))
        return 0;
    const double scale = std::pow(10, places);
    if (std::abs(value * scale) >= 1e15)
        return value; // no such places are left
    // People mean decimals: 0.07 × 100 is 7, not 7.000000000000001.
    const double scaled = QString::number(value * scale, 'g', 15).toDouble();
    return rounded(scaled, rounding) / scale;
}

double truncatedToPlaces(double value, int places)
{
    // 0.29 × 100 is 28.999999999999996 in doubles. It is read as 29 before the cut, so 0.29 stays
    // 0.29.
    return roundedToPlaces(value, places, Rounding::down);
}

QString fixedDecimalText(double value, int places)
{
    return QString::asprintf("%.*f", places, value);
}

// Whole numbers of billions count in millions, and whole ones of trillions in billions.
QString abbreviatedText(double value)
{
    struct Range {
        double unit;
        double end;
        int places;
        const char *letter;
        double smallerUnit;
        const char *smallerLetter;
    };
    // From 1e6 up to and including 1e9 no range applies, and such values are written out in full.
    // The end of a range is not part of it.
    static constexpr Range ranges[] = {
        {1e3, 1e6, 1, "k", 1e3, "k"},
        {1e9, 1e12, 1, "B", 1e6, "M"},
        {1e12, std::numeric_limits<double>::infinity(), 2, "T", 1e9, "B"},
    };
    for (const Range &range : ranges) {
        // Only the thousands include their own start: 1000 is "1k", but 1e9 is "1000000000".
        const bool isWithin = value > range.unit || (value == range.unit && range.unit == 1e3);
        if (!isWithin || value >= range.end)
            continue;
        const double share = value / range.unit;
        // Exact multiples take the smaller unit: 2e9 has the share 2 and becomes 2e9 / 1e6,
        // "2000M".
        if (share == std::floor(share))
            return decimalText(value / range.smallerUnit) + range.smallerLetter;
        const double scale = std::pow(10, range.places);
        // 1999 has the share 1.999, which rounds to 2 and gets ".0" to become "2.0k". The range
        // was chosen before rounding, so 999,999 stays in the thousands as "1000.0k".
        const QString text = decimalText(std::round(share * scale) / scale);
        return (text.contains('.') ? text : text + ".0") + range.letter;
    }
    // Negative values end up here as well, since they exceed no unit.
    return decimalText(value);
}

QString decimalText(std::optional<double> value)
{
    // The fewest digits that read back as the same number, and no exponent.
    return value ? QString::number(*value, 'f', QLocale::FloatingPointShortest) : QString();
}

static std::pair<double, QString> partsOf(qint64 bytes, double step)
{
    if (bytes == 0)
        return {0, "KB"};
    if (std::abs(bytes) < step)
        return {double(bytes), std::abs(bytes) == 1 ? "byte" : "bytes"};
    // Larger units show more places, as file managers do.
    constexpr std::array<std::pair<const char *, int>, 6> units{
        {{"KB", 0}, {"MB", 1}, {"GB", 2}, {"TB", 2}, {"PB", 2}, {"EB", 2}}};
    double value = double(bytes) / step;
    std::size_t unit = 0;
    // The rounded value decides, not the exact one. 999,999 bytes are 999.999 KB, which would show
    // as 1000 KB, so they move on and become 1 MB. The last unit takes whatever is left.
    while (unit + 1 < units.size() && std::abs(roundedToPlaces(value, units[unit].second)) >= step) {
        value /= step;
        ++unit;
    }
    return {roundedToPlaces(value, units[unit].second), units[unit].first};
}

std::pair<double, QString> byteCountParts(qint64 bytes)
{
    return partsOf(bytes, 1000);
}

static QString textOf(const std::pair<double, QString> &parts)
{
    const auto &[value, unit] = parts;
    return value == 0 ? "Zero KB" : QString::number(value, 'f', QLocale::FloatingPointShortest) + ' ' + unit;
}

QString byteCountText(qint64 bytes)
{
    return textOf(byteCountParts(bytes));
}

QString memorySizeText(qint64 bytes)
{
    // The unit names stay the same with steps of 1024: 17179869184 bytes are "16 GB" here and
    // "17.18 GB" in byteCountText().
    return textOf(partsOf(bytes, 1024));
}

QString durationText(double seconds)
{
    if (!std::isfinite(seconds))
        return {};
    // Fractions of a second are cut off, not rounded: 59.9 is "59s".
    const qint64 whole = qint64(std::abs(seconds));
    const std::pair<qint64, const char *> units[] = {
        {whole / 86400, "d"}, {whole / 3600 % 24, "h"}, {whole / 60 % 60, "m"}, {whole % 60, "s"}};
    QStringList parts;
    // Takes the two largest units that aren't zero, which need not be neighbours: 3725 is "1h 2m"
    // without its 5 seconds, and 86405 is "1d 5s".
    for (const auto &[amount, unit] : units) {
        if (amount > 0 && parts.size() < 2)
            parts.append(QString::number(amount) + unit);
    }
    // Comes before the sign, so that -0.5 is "0s" and not "-0s".
    if (parts.isEmpty())
        return "0s";
    return (seconds < 0 ? "-" : "") + parts.join(' ');
}

QString hoursMinutesText(double seconds)
{
    if (!std::isfinite(seconds))
        return "NaN";
    const qint64 minutes = qint64(seconds / 60);
    return QString::asprintf("%2lld:%02lld", minutes / 60, minutes % 60);
}

QString hoursMinutesSecondsText(double seconds)
{
    if (!std::isfinite(seconds))
        return "NaN";
    const qint64 whole = qint64(seconds);
    // Hours don't wrap at a day: 90000 seconds are "25:00:00".
    return QString::asprintf("%02lld:%02lld:%02lld", whole / 3600, whole / 60 % 60, whole % 60);
}

QString feetAndInchesText(double metres)
{
    // Rounded to whole inches before they are split into feet. 1.8262 m are 71.9 inches, so 72 and
    // "6' 0''"; rounding only the rest would give "5' 12''".
    const double inches = std::round(metres * 39.3701);
    // The limit also keeps the casts below within the range of qint64.
    if (!std::isfinite(inches) || std::abs(inches) > 1e15)
        return {};
    return QString("%1' %2''").arg(qint64(inches) / 12).arg(qint64(inches) % 12);
}

// The user's, but never the one of programs: "3/5/24, 9:07 PM" is for people.
static QLocale userLocale()
{
    const QLocale locale;
    return locale.language() == QLocale::C ? QLocale(QLocale::English, QLocale::UnitedStates) : locale;
}

// The full form without the weekday: "March 5, 2024", "5. März 2024".
static QString longFormat(const QLocale &locale)
{
    // Takes the separators around the weekday with it: "dddd, MMMM d, yyyy" becomes "MMMM d,
    // yyyy".
    static const QRegularExpression weekday(R"([,.\s]*dddd[,.\s]*)");
    return locale.dateFormat(QLocale::LongFormat).remove(weekday);
}

static QString dateText(const QDate &date, DateStyle style)
{
    const QLocale locale = userLocale();
    switch (style) {
    case DateStyle::none:
        return {};
    case DateStyle::shortStyle:
        return locale.toString(date, QLocale::ShortFormat);
    case DateStyle::mediumStyle: // with the month cut short
        return locale.toString(date, longFormat(locale).replace("MMMM", "MMM"));
    case DateStyle::longStyle:
        return locale.toString(date, longFormat(locale));
    case DateStyle::fullStyle:
        return locale.toString(date, QLocale::LongFormat);
    }
    return {};
}

static QString timeText(const QDateTime &date, DateStyle style)
{
    if (style == DateStyle::none)
        return {};
    QString format = userLocale().timeFormat(QLocale::ShortFormat);
    format.replace(QChar(0x202f), ' '); // the narrow blank that Qt 6.8 writes
    // The locale's short format has no seconds, so they are put in behind the minutes, before an
    // AM or PM.
    if (style != DateStyle::shortStyle)
        format.replace("mm", "mm:ss");
    const QString time = userLocale().toString(date.time(), format);
    if (style == DateStyle::longStyle)
        return time + ' ' + date.timeZoneAbbreviation();
    if (style == DateStyle::fullStyle)
        return time + ' ' + date.timeZone().displayName(date, QTimeZone::LongName, userLocale());
    return time;
}

QString styledText(const QDateTime &date, DateStyle dateStyle, DateStyle timeStyle)
{
    const QDateTime local = date.toLocalTime();
    const QString day = dateText(local.date(), dateStyle);
    const QString time = timeText(local, timeStyle);
    // With one part empty there is nothing to join, and the other stands alone without a
    // separator.
    if (day.isEmpty() || time.isEmpty())
        return day + time;
    const bool isEnglish = userLocale().language() == QLocale::English;
    // "Mar 5, 2024 at 9:07 PM", but "3/5/24, 9:07 PM" for the short date and a comma in other
    // languages.
    return day + (isEnglish && dateStyle != DateStyle::shortStyle ? " at " : ", ") + time;
}

QString monthDayText(const QDateTime &date)
{
    return date.toLocalTime().toString("M/d");
}

QString monthDayYearText(const QDateTime &date)
{
    return date.toLocalTime().toString("M/d yyyy");
}

QString monthDayYearLinesText(const QDateTime &date)
{
    return date.toLocalTime().toString("M/d\nyyyy");
}

QString monthNameDayText(const QDateTime &date)
{
    // The month's name is in the user's language, but the order is fixed.
    return userLocale().toString(date.toLocalTime(), "MMMM d");
}

static QString clockText(const QTime &time, const char *rest)
{
    // Hour 0 gives 11 % 12 + 1 = 12, and hour 13 gives 24 % 12 + 1 = 1.
    const int hour = (time.hour() + 11) % 12 + 1; // 12 after midnight and at noon
    return QString::number(hour) + time.toString(rest) + (time.hour() < 12 ? "am" : "pm");
}

QString monthDayTimeText(const QDateTime &date)
{
    return monthDayText(date) + ' ' + clockText(date.toLocalTime().time(), ":mm");
}

QString monthDayTimeSecondsText(const QDateTime &date)
{
    return monthDayText(date) + ' ' + clockText(date.toLocalTime().time(), ":mm:ss");
}

double secondsSinceStartOfDay(const QDateTime &date)
{
    // Only the day of the date matters, not its time. startOfDay() also finds the first moment of
    // a day whose midnight is skipped by a clock change.
    return double(date.toLocalTime().date().startOfDay().msecsTo(QDateTime::currentDateTime())) / 1000;
}

QString longStampText(const QDateTime &date, const QTimeZone &zone)
{
    // The C locale keeps the month's name English on every desktop.
    return QLocale::c().toString(date.toTimeZone(zone), "MMM dd yyyy hh:mm:ss AP");
}

QString isoStampText(const QDateTime &date, const QTimeZone &zone)
{
    // With AP in the pattern, hh counts to twelve: 21:07:30 is "09:07:30 PM".
    return QLocale::c().toString(date.toTimeZone(zone), "yyyy-MM-dd hh:mm:ss AP");
}

} // namespace tindrel

#pragma once

// Every way in which the application writes numbers, sizes, times and dates for people. What is read or
// written as data never passes through here: that is core/record.h, in no locale at all.

#include <QDateTime>
#include <QString>
#include <QTimeZone>
#include <optional>

namespace tindrel
{

enum class Rounding { halfEven, halfUp, up, down, ceiling, floor };

double roundedToPlaces(double value, int places, Rounding rounding = Rounding::halfEven);
double truncatedToPlaces(double value, int places);
QString fixedDecimalText(double value, int places); // 3.14159, 2 → "3.14"
QString abbreviatedText(double value);              // 164000 → "164k"
QString decimalText(std::optional<double> value);   // 0.1 → "0.1"; empty without one

QString byteCountText(qint64 bytes);                     // "1.5 MB"
QString memorySizeText(qint64 bytes);                    // the same, with steps of 1024
std::pair<double, QString> byteCountParts(qint64 bytes); // 1.5, "MB"
QString durationText(double seconds);                    // 3725 → "1h 2m"
QString hoursMinutesText(double seconds);                // 3725 → " 1:02"
QString hoursMinutesSecondsText(double seconds);         // 3725 → "01:02:05"
QString feetAndInchesText(double metres);                // 1.8 → "5' 11''"

enum class DateStyle { none, shortStyle, mediumStyle, longStyle, fullStyle };

QString styledText(const QDateTime &date, DateStyle dateStyle, DateStyle timeStyle);
QString monthDayText(const QDateTime &date);                         // "3/5"
QString monthDayYearText(const QDateTime &date);                     // "3/5 2024"
QString monthDayYearLinesText(const QDateTime &date);                // the same on two lines
QString monthNameDayText(const QDateTime &date);                     // "March 5"
QString monthDayTimeText(const QDateTime &date);                     // "3/5 9:07pm"
QString monthDayTimeSecondsText(const QDateTime &date);              // "3/5 9:07:30pm"
QString longStampText(const QDateTime &date, const QTimeZone &zone); // "Mar 05 2024 09:07:30 PM"
QString isoStampText(const QDateTime &date, const QTimeZone &zone);  // "2024-03-05 09:07:30 PM"

double secondsSinceStartOfDay(const QDateTime &date); // from that day's midnight until now

} // namespace tindrel

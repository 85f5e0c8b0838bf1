/*
 * Checks the texts that people see against literal results, mostly at the edges where a unit, a
 * rounding or a half of the day changes. Dates are built in local time, which the functions
 * convert to as well, so the results hold in whatever zone the tests run. Where a zone's name is
 * part of the text, it is asked for or left out of the comparison.
 */
#include "core/formats.h"

#include <gtest/gtest.h>

namespace tindrel
{

TEST(Formats, SizesTimesAndLengths)
{
    const std::pair<QString, QString> texts[] = {
        {byteCountText(0), "Zero KB"},
        {byteCountText(999), "999 bytes"},
        {byteCountText(1500000), "1.5 MB"},
        {byteCountText(17179869184), "17.18 GB"},
        {byteCountText(999999), "1 MB"},
        {memorySizeText(17179869184), "16 GB"},
        {durationText(3725), "1h 2m"},
        {durationText(59.9), "59s"},
        {durationText(0), "0s"},
        {hoursMinutesText(3725), " 1:02"},
        {hoursMinutesSecondsText(3725), "01:02:05"},
        {hoursMinutesSecondsText(std::nan("")), "NaN"},
        {feetAndInchesText(1.8), "5' 11''"},
        {feetAndInchesText(1.8262), "6' 0''"},
        {feetAndInchesText(std::numeric_limits<double>::infinity()), ""},
        {fixedDecimalText(3.14159, 2), "3.14"},
    };
    for (const auto &[text, expected] : texts)
        EXPECT_EQ(text, expected);
}

// 0.125 and 0.375 are exact in binary, so 12.5 and 37.5 are true halves and show the even rule in
// both directions. 0.07 × 100 is slightly more than 7 in doubles and would go up to 0.08 if it
// weren't cut to 15 digits first.
TEST(Formats, RoundingDependsOnNothingButItsArguments)
{
    EXPECT_EQ(roundedToPlaces(0.125, 2, Rounding::up), 0.13);
    EXPECT_EQ(roundedToPlaces(0.125, 2), 0.12);
    EXPECT_EQ(roundedToPlaces(0.375, 2), 0.38);
    EXPECT_EQ(roundedToPlaces(0.07, 2, Rounding::up), 0.07);
    EXPECT_EQ(truncatedToPlaces(-2.349, 2), -2.34);
    EXPECT_EQ(truncatedToPlaces(0.29, 2), 0.29);
}

TEST(Formats, DatesAndClock)
{
    // The 9 is the seconds, which show up only in the formats that have them.
    const auto at = [](int hour, int minute) { return QDateTime(QDate(2024, 3, 5), QTime(hour, minute, 9)); };
    EXPECT_EQ(monthDayTimeText(at(0, 5)), "3/5 12:05am");
    EXPECT_EQ(monthDayTimeText(at(12, 30)), "3/5 12:30pm");
    EXPECT_EQ(monthDayTimeSecondsText(at(13, 7)), "3/5 1:07:09pm");
    EXPECT_EQ(styledText(at(21, 7), DateStyle::mediumStyle, DateStyle::shortStyle), "Mar 5, 2024 at 9:07 PM");
    EXPECT_EQ(styledText(at(21, 7), DateStyle::shortStyle, DateStyle::mediumStyle), "3/5/24, 9:07:09 PM");
    EXPECT_EQ(styledText(at(21, 7), DateStyle::longStyle, DateStyle::none), "March 5, 2024");
    EXPECT_EQ(styledText(at(21, 7), DateStyle::fullStyle, DateStyle::shortStyle),
              "Tuesday, March 5, 2024 at 9:07 PM");
    // The abbreviation differs between machines, so the expected text takes it from the same date.
    const QString zone = at(21, 7).timeZoneAbbreviation();
    EXPECT_EQ(styledText(at(21, 7), DateStyle::none, DateStyle::longStyle), "9:07:09 PM " + zone);
    EXPECT_TRUE(styledText(at(21, 7), DateStyle::none, DateStyle::fullStyle).startsWith("9:07:09 PM "));
    EXPECT_EQ(monthDayYearLinesText(at(21, 7)), "3/5\n2024");
    // The count runs until now and not until the given time, so it exceeds a day's worth for
    // yesterday.
    EXPECT_GE(secondsSinceStartOfDay(QDateTime::currentDateTime().addDays(-1)), 86000);
    // Fixed in UTC and formatted in UTC, so the machine's zone plays no part.
    const QDateTime utc(QDate(2024, 3, 5), QTime(21, 7, 30), Qt::UTC);
    EXPECT_EQ(isoStampText(utc, QTimeZone::utc()), "2024-03-05 09:07:30 PM");
    EXPECT_EQ(longStampText(utc, QTimeZone::utc()), "Mar 05 2024 09:07:30 PM");
}

TEST(Formats, DatesOfAnotherDesktopHaveNoEnglishWord)
{
    // The default locale belongs to the whole process and must be put back for later tests.
    // EXPECT_EQ goes on after a mismatch, so the last line is still reached.
    const QLocale before;
    QLocale::setDefault(QLocale("de_DE"));
    const QDateTime date(QDate(2024, 3, 5), QTime(9, 5));
    EXPECT_EQ(styledText(date, DateStyle::longStyle, DateStyle::shortStyle), "5. März 2024, 09:05");
    QLocale::setDefault(before);
}

TEST(Formats, AbbreviatedFigures)
{
    // Covers both sides of each unit's start, exact multiples against rounded figures, and values
    // that no range takes. 1.04e9 keeps one place as "1.0B", while 2.4567e12 has two.
    for (const auto &[value, text] : std::initializer_list<std::pair<double, const char *>>{
             {999, "999"},
             {1000, "1k"},
             {1500, "1.5k"},
             {1999, "2.0k"},
             {164'000, "164k"},
             {999'999, "1000.0k"},
             {1e6, "1000000"},
             {1e9, "1000000000"},
             {1.5e9, "1.5B"},
             {1.04e9, "1.0B"},
             {2e9, "2000M"},
             {1e12, "1000000000000"},
             {2.4567e12, "2.46T"},
             {3e12, "3000B"},
             {12.5, "12.5"},
             {-5000, "-5000"},
             {0, "0"},
             {3e28, "30000000000000000000B"},
         })
        EXPECT_EQ(abbreviatedText(value), text);
}

} // namespace tindrel

#include "core/formats.h"

#include "core/american_state.h"
#include "core/app_name.h"
#include "core/color.h"
#include "core/cyclic.h"
#include "core/editable.h"
#include "core/record_difference.h"
#include "core/text.h"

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
    const auto at = [](int hour, int minute) { return QDateTime(QDate(2024, 3, 5), QTime(hour, minute, 9)); };
    EXPECT_EQ(monthDayTimeText(at(0, 5)), "3/5 0:05am");
    EXPECT_EQ(monthDayTimeText(at(12, 30)), "3/5 12:30pm");
    EXPECT_EQ(monthDayTimeSecondsText(at(13, 7)), "3/5 1:07:09pm");
    EXPECT_EQ(styledText(at(21, 7), DateStyle::mediumStyle, DateStyle::shortStyle), "Mar 5, 2024 at 9:07 PM");
    EXPECT_EQ(styledText(at(21, 7), DateStyle::shortStyle, DateStyle::mediumStyle), "3/5/24, 9:07:09 PM");
    const QDateTime utc(QDate(2024, 3, 5), QTime(21, 7, 30), Qt::UTC);
    EXPECT_EQ(isoStampText(utc, QTimeZone::utc()), "2024-03-05 09:07:30 PM");
    EXPECT_EQ(longStampText(utc, QTimeZone::utc()), "Mar 05 2024 09:07:30 PM");
}

TEST(Formats, Colours)
{
    for (const char *text : {"#FF8000", "FF8000", " ff8000\n"})
        EXPECT_EQ(colorFromHexText(text), QColor(255, 128, 0)) << text;
    EXPECT_EQ(colorFromHexText("FF800080").alpha(), 128);
    EXPECT_EQ(colorFromHexText("F80"), QColor(Qt::black));
    EXPECT_EQ(hexText(QColor(255, 128, 0)), "FF8000");
    EXPECT_EQ(hexText(Qt::red, true), "FF0000FF");
    EXPECT_EQ(hexText(interpolated(Qt::black, Qt::white, 0.5)), "808080");
    EXPECT_EQ(hexText(interpolated(Qt::black, Qt::white, 1.7)), "FFFFFF");
}

TEST(Texts, NamesAddressesAndWords)
{
    EXPECT_EQ(camelCased("user name"), "userName");
    EXPECT_EQ(camelCased("_private"), "Private");
    EXPECT_EQ(spacedWords("newYork"), "New York");
    EXPECT_EQ(phoneNumberText("5551234567"), "(555) 123-4567");
    EXPECT_TRUE(isValidEmail("a@b.cd"));
    for (const char *text : {"a@b.c", " a@b.cd", "a@b.cd\n", "a b@c.de"})
        EXPECT_FALSE(isValidEmail(text)) << text;
    EXPECT_EQ(hmacText("what do ya want for nothing?", "Jefe", QCryptographicHash::Sha256),
              "5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843");
}

TEST(Cyclic, TheEndsMeet)
{
    EXPECT_EQ(modulo(-13, 12), 11);
    EXPECT_EQ(cyclicElement(QList{1, 2, 3}, 3, 1), 1);
    EXPECT_EQ(cyclicElement(QList{1, 2, 3}, 4, 1), std::nullopt);
    EXPECT_EQ(cyclicCase(AmericanState::wyoming, 1), AmericanState::alabama);
    EXPECT_EQ(cyclicCase(AmericanState::alabama, -1), AmericanState::wyoming);
}

TEST(Records, OfTheSharedModel)
{
    EXPECT_EQ(americanState("DC"), AmericanState::districtOfColumbia);
    EXPECT_EQ(abbreviation(AmericanState::wyoming), "WY");
    EXPECT_EQ(displayName(AmericanState::newHampshire), "New Hampshire");
    EXPECT_EQ(toJson(AppName::tindrel), "\"tindrel\"");

    Editable<double> strength(0.5);
    EXPECT_EQ(toJson(strength), R"({"defaultValue":0.5,"value":0.5})");
    Editable<double> changed = strength;
    changed.value = 2;
    EXPECT_EQ(differences(strength, changed), (QJsonObject{{"value", 2}}));
    changed = strength;
    changed.max = 1;
    EXPECT_EQ(differences(changed, strength), (QJsonObject{{"max", QJsonValue()}}))
        << "a value was taken away";
}

} // namespace tindrel

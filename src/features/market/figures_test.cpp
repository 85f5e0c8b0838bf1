/*
 * Checks the texts, colours and links made from market records, and the scale and candles of the
 * price chart. Most cases stand in tables of inputs and expected results, which a loop runs
 * through. Small helpers turn lists of figures and marks into plain texts, so that one comparison
 * covers their number, order and content. Records are filled in just as far as a case needs, which
 * also tests that absent fields leave no line.
 */
#include "features/market/figures.h"
#include "features/market/price_chart.h"

#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

// Leaves out colours and links, so tests that care about them compare the figure itself.
QStringList linesOf(const QList<Figure> &figures)
{
    QStringList lines;
    for (const Figure &figure : figures)
        lines.append(figure.key + '=' + figure.value);
    return lines;
}

ALPBar bar(const QString &time, double open, double high, double low, double close)
{
    // The times passed in end in Z and are therefore read as UTC, whatever the zone of the
    // machine.
    return {QDateTime::fromString(time, Qt::ISODate), open, high, low, close, {}};
}

QStringList textsOf(const QList<PriceChart::Mark> &marks)
{
    QStringList texts;
    for (const PriceChart::Mark &mark : marks)
        texts.append(mark.text);
    return texts;
}

} // namespace

TEST(Figures, OfAQuote)
{
    // Covers a rise, a fall and a quote without either value, which must read as zero and stay
    // neutral.
    const struct {
        std::optional<double> fraction;
        std::optional<double> change;
        QString text;
        ColorIndicator color;
    } changes[] = {
        {0.0123, 1.5, "+1.23% | +1.50", ColorIndicator::green},
        {-0.0456, -2, "-4.56% | -2.00", ColorIndicator::red},
        {{}, {}, "0.00% | 0.00", ColorIndicator::neutral},
    };
    for (const auto &[fraction, change, text, color] : changes) {
        IEXQuote quote;
        quote.changePercent = fraction;
        quote.change = change;
        EXPECT_EQ(changeText(quote), text);
        EXPECT_EQ(indicatorOf(change), color);
    }
    // The opening price is left out, so the first column must hold the high alone. The fraction
    // -0.0567 becomes -5.67%, and the market value is shortened to 2.46T.
    IEXQuote quote;
    quote.high = 151.2;
    quote.ytdChange = -0.0567;
    quote.marketCap = 2'456'700'000'000;
    const QList<QList<Figure>> columns = figuresOf(quote);
    EXPECT_EQ(linesOf(columns[0]), QStringList{"High=151.20"});
    EXPECT_EQ(linesOf(columns[3]), (QStringList{"Year to date=-5.67%", "Market Cap=2.46T"}));
    EXPECT_EQ(columns[3].first().colorIndicator, ColorIndicator::red);
}

TEST(Figures, OfACompany)
{
    IEXCompany company;
    company.employees = 164'000;
    company.tags = QList<QString>{"Technology", "Robotics"};
    company.address2 = "2nd floor";
    company.city = "Port Almery";
    // Three kinds of nothing: an empty sector, a website of one blank and an empty state. None may
    // leave a line, nor a comma after the city.
    company.sector = "";
    company.website = " ";
    company.state = "";
    EXPECT_EQ(linesOf(classificationOf(company)),
              (QStringList{"Employees=164k", "Tags=Technology\nRobotics"}));
    EXPECT_EQ(linesOf(contactOf(company)), (QStringList{"=2nd floor", "=Port Almery"}));
    // With the website dropped, the first line is the second part of the address, which leads
    // nowhere.
    EXPECT_TRUE(contactOf(company).first().url.isEmpty());

    // The last row has a scheme that is not for the web: it is still shown in full, but must give
    // no link.
    const struct {
        QString website;
        QString shown;
        QString opened;
    } sites[] = {
        {"https://www.acme.com/", "acme.com", "https://www.acme.com/"},
        {"acme.com", "acme.com", "https://acme.com"},
        {"http://acme.com/about/us", "acme.com/about/us", "http://acme.com/about/us"},
        {"file:///etc/passwd", "file:///etc/passwd", ""},
    };
    for (const auto &[website, shown, opened] : sites) {
        company.website = website;
        // Compares whole figures, so a wrong colour or link fails here as well as a wrong text.
        EXPECT_EQ(contactOf(company).first(),
                  (Figure{"Website", shown, ColorIndicator::neutral, QUrl(opened)}));
    }
}

TEST(Figures, NameACompanyAsItsRecordsDo)
{
    // Each side prefers its own name and borrows the other's when its own is absent, as in the
    // second row, or empty, as in the third.
    const struct {
        std::optional<QString> quote;
        std::optional<QString> company;
        QString inQuote;
        QString inCompany;
    } names[] = {
        {"Acme Corp. A", "Acme Corporation", "Acme Corp. A", "Acme Corporation"},
        {"Acme Corp. A", {}, "Acme Corp. A", "Acme Corp. A"},
        {"", "Acme Corporation", "Acme Corporation", "Acme Corporation"},
    };
    for (const auto &[quote, company, inQuote, inCompany] : names) {
        TickerComposite::Global research;
        research.quote.emplace().companyName = quote;
        research.company.emplace().companyName = company;
        const TickerDetails details = TickerDetails::of(research);
        EXPECT_EQ(details.quoteName, inQuote);
        EXPECT_EQ(details.companyName, inCompany);
    }
}

TEST(Figures, SayHowOldAnArticleIs)
{
    // Taken once, so that the time spent in the loop cannot shift a result. The row with -5 lies
    // five minutes in the future.
    const QDateTime now = QDateTime::currentDateTimeUtc();
    for (const auto &[minutes, text] : std::initializer_list<std::pair<int, const char *>>{
             {-5, "0 minutes ago"},
             {59, "59 minutes ago"},
             {90, "1 hours ago"},
             {23 * 60 + 59, "23 hours ago"},
             {49 * 60, "2 days ago"},
         })
        EXPECT_EQ(ageText(now.addSecs(-60 * minutes), now), text);
}

TEST(PriceChart, StandsOnRoundPricesAndOnItsDays)
{
    // The prices run from 100.6 to 104.2, so the marks are expected from 100 to 105. At 05:00 UTC,
    // zones more than five hours behind are still on the day before, so local time would shift the
    // days there. The second and third of March have no bar but are still marked.
    QList<ALPBar> bars{bar("2024-03-01T05:00:00Z", 101, 104.2, 100.6, 103),
                       bar("2024-03-04T05:00:00Z", 103, 103.5, 101, 101.5),
                       bar("2024-03-05T05:00:00Z", 102, 102, 102, 102)};
    PriceChart chart = PriceChart::of(bars);
    EXPECT_EQ(textsOf(chart.prices), (QStringList{"100", "101", "102", "103", "104", "105"}));
    EXPECT_EQ(textsOf(chart.days), (QStringList{"3/1", "3/2", "3/3", "3/4", "3/5"}))
        << "UTC, wherever we are";
    // Stops the test here if the number is wrong, because the lines below index into the list.
    ASSERT_EQ(chart.candles.size(), 3);
    EXPECT_TRUE(chart.candles[0].rises);
    // Opens and closes at 102, and an unchanged price does not count as a rise.
    EXPECT_FALSE(chart.candles[2].rises);
    // Measured down from the top of the scale: the candle reaches 103, and (105 - 103) / 5 is 0.4.
    EXPECT_NEAR(chart.candles[0].top, 0.4, 1e-9);
    EXPECT_NEAR(chart.candles[1].place - chart.candles[0].place, 3.0 / 5, 1e-9) << "a weekend leaves a gap";

    // One bar with four equal prices has no spread of its own to scale by.
    chart = PriceChart::of({bars.last()});
    EXPECT_NEAR(chart.candles.first().top, 0.5, 1e-9) << "a flat price lies in the middle";

    // Makes 53 bars, of which the chart is expected to show 42.
    for (int i = 0; i < 50; ++i)
        bars.prepend(bars.first());
    EXPECT_EQ(PriceChart::of(bars).candles.size(), 42);
    EXPECT_TRUE(PriceChart::of({}).prices.isEmpty());
}

} // namespace tindrel

/*
 * Checks the market records and the briefings made from them. One group decodes sample files and
 * encodes them again, another feeds in values of the wrong kind, and the last ones compare spoken
 * texts, titles and pictures with fixed expectations. The helpers load samples, flatten a script
 * into one text and make articles that are recent enough to be spoken.
 */
#include "records/market/bars.h"
#include "records/market/briefing.h"
#include "records/market/brokerage_account.h"
#include "records/market/ownership.h"
#include "support/coding.h"

#include <QFile>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

// SAMPLES is put directly before the name, so it has to bring its own separator. The check is an
// EXPECT because an ASSERT can't be used in a function that returns a value.
QJsonObject sample(const char *name)
{
    QFile file(QString(SAMPLES) + name + ".json");
    EXPECT_TRUE(file.open(QIODevice::ReadOnly)) << name;
    return parseJson(file.readAll()).toObject();
}

// Compares the JSON and not the records, so a key that no member takes up shows as a difference.
// This catches a member missing from its described list or a wrong renamed key.
template <typename T>
bool survives(const QJsonValue &json)
{
    return encode(decode<T>(json)) == json;
}

// What is said, whichever way chance chooses.
QString spoken(const Speech::Script &script)
{
    QStringList texts;
    for (const Speech::Item &item : script)
        texts.append(std::visit(
            [](const auto &payload) {
                // A payload without `text` gives an empty string, because std::visit needs the
                // same return type for all kinds of item. Such an item still leaves its separator
                // in the result.
                if constexpr (requires { payload.text; })
                    return payload.text;
                else
                    return QString();
            },
            item));
    return texts.join(" / ");
}

IEXNews article(const QString &headline, const QString &source = "Lantern")
{
    // Filled by position in the order of IEXNews, so a change of order there has to be followed
    // here. An hour of age and "en" let the article pass isSpeakable unless its source is
    // excluded.
    return {QDateTime::currentDateTimeUtc().addSecs(-3600),
            headline,
            source,
            "https://lantern.example",
            "",
            "",
            {},
            "en"};
}

} // namespace

TEST(MarketRecords, SurviveTheRoundTrip)
{
    EXPECT_TRUE(survives<TickerComposite::Global>(sample("ticker")));

    using Check = bool (*)(const QJsonValue &);
    // Plain function pointers let checks for different record types share one map.
    const QMap<QString, Check> records{
        {"ALPBars", survives<ALPBars>},
        {"ALPSnapshot", survives<ALPSnapshot>},
        {"MacroComposite", survives<MacroComposite::Global>},
        {"IEXCeoCompensation", survives<IEXCeoCompensation>},
        {"IEXBalanceSheets", survives<IEXBalanceSheets>},
        {"IEXCashFlows", survives<IEXCashFlows>},
        {"IEXFundOwnership", survives<IEXFundOwnership>},
        {"IEXInstitutionalOwnership", survives<IEXInstitutionalOwnership>},
        {"IEXInsiderRoster", survives<IEXInsiderRoster>},
        {"IEXInsiderSummary", survives<IEXInsiderSummary>},
        {"IEXInsiderTransaction", survives<IEXInsiderTransaction>},
        {"Account", survives<Alpaca::Account>},
        {"AccountResponse", survives<Alpaca::AccountResponse>},
    };
    const QJsonObject samples = sample("market_data");
    // Both key lists are sorted, so they can be compared directly. A sample without a check fails
    // here, and so does a check without a sample.
    EXPECT_EQ(samples.keys(), records.keys());
    for (auto record = records.begin(); record != records.end(); ++record)
        EXPECT_TRUE(record.value()(samples[record.key()])) << record.key().toStdString();
}

TEST(MarketRecords, AnOddValueCostsNothingButItself)
{
    // Puts one odd value at each level: a text for a number in "stats" and "dividends", a number
    // for a whole company, and a text among the dividends. The neighbours have to come through
    // unharmed.
    const auto research = fromJson<TickerComposite::Global>(R"({
        "quote": {"symbol": "ZOVRA", "openTime": 1709327700000, "latestPrice": 102.75},
        "stats": {"beta": "high", "week52high": 190.5},
        "company": 7,
        "financials": {"financials": [{"capitalSurplus": 0, "revenue": 12}]},
        "dividends": [{"amount": "0.2", "frequency": "quarterly"}, "none"]
    })");
    EXPECT_EQ(research.quote->latestPrice, 102.75);
    // A bare number is not read as a point in time here, so the member is empty while the price
    // beside it is kept.
    EXPECT_FALSE(research.quote->openTime);
    EXPECT_EQ(research.stats->week52High, 190.5);
    EXPECT_FALSE(research.company);
    EXPECT_EQ(research.financials->financials->first().revenue, 12);
    // The text "none" is dropped; the object stays although its amount could not be read.
    EXPECT_EQ(research.dividends->size(), 1);
    EXPECT_FALSE(research.dividends->first().amount);

    const auto page =
        fromJson<ALPBars>(R"({"bars": [{"t": "2024-03-01T05:00:00Z", "o": 1, "h": 2, "l": 1, "c": 2},
                                                     {"t": "2024-03-04T05:00:00Z", "o": 1, "h": 2, "l": 1, "v": 7}]})");
    // The first bar lacks "v" and is kept, the second lacks "c" and is dropped.
    EXPECT_EQ(page.bars->size(), 1);
}

TEST(Briefing, SpeaksWhatIsKnown)
{
    TickerComposite::Micro ticker;
    // "Inc." is cut off for speech, but "Corporation" is not among the legal forms and stays.
    ticker.company.emplace().companyName = "Acme Corporation Inc.";
    ticker.quote.emplace().changePercent = -0.008;
    ticker.quote->latestPrice = 41.75;
    // "Old" is filtered out by its source, and "Four" is left unsaid because only three articles
    // are used.
    ticker.news = QList<IEXNews>{article("One"), article("Old", "Benzinga Pro"), article("Two"),
                                 article("Three"), article("Four")};
    // The fixed seed makes the draws repeatable. Editing a phrase list or the order of the draws
    // can change the text expected below.
    QRandomGenerator random(7);
    const BriefItem item = briefItem(TickerBrief{ticker}, random);
    EXPECT_EQ(spoken(item.speechItems),
              "Acme Corporation is down 0.8% Today, trading at $41.75. / This is what's making headlines. / "
              "From Lantern: One.\nLantern says: Two.. Lantern says: Three.");

    // Without news or a price no phrase is drawn, so the result is certain even without a seeded
    // generator.
    ticker.news.reset();
    ticker.quote->latestPrice.reset();
    EXPECT_EQ(spoken(briefItem(TickerBrief{ticker}).speechItems), "Acme Corporation is down 0.8%.");
    ticker.quote.reset();
    // The company's name is still known, but a name alone makes no sentence.
    EXPECT_EQ(spoken(briefItem(TickerBrief{ticker}).speechItems), "");

    MacroComposite::Global market;
    EXPECT_EQ(spoken(briefItem(MacroBrief{market}).speechItems), "");
    // Two quotes with empty members, to be filled in below. The second gets only a name, which is
    // enough to be mentioned.
    market.losers = QList<IEXQuote>(2);
    market.losers->first().companyName = "Acme";
    market.losers->first().changePercent = -0.0345;
    market.losers->last().companyName = "Bolt";
    EXPECT_EQ(spoken(briefItem(MacroBrief{market}).speechItems),
              "Today's losers include: Acme trading down 3.45 %, followed by Bolt");
}

TEST(Briefing, HasATitleAndAPicture)
{
    TickerComposite::Micro ticker;
    const BriefItem unnamed{TickerBrief{ticker}, {}};
    EXPECT_EQ(unnamed.title(), "Haldrick Ticker Update");
    EXPECT_EQ(titleOf(unnamed.briefMode), "Asset Update");
    EXPECT_FALSE(unnamed.imageURL());
    ticker.quote.emplace().symbol = "BRK/B";
    // The slash in the symbol has to be escaped, or it would split the path in two. Only the fully
    // encoded form shows this.
    EXPECT_EQ(BriefItem({TickerBrief{ticker}, {}}).imageURL()->path(QUrl::FullyEncoded),
              "/iex/api/logos/BRK%2FB.png");

    BriefableNews news;
    news.news = article("One", "www.the.community.com").asNewsGlobal();
    news.news.imageURL = "file:///etc/passwd";
    EXPECT_EQ(news.spokenSource(), "the.community");
    // An image address with the file scheme gives no picture.
    EXPECT_FALSE(BriefItem({NewsBrief{news}, {}}).imageURL());

    const BriefItem item = briefItem(DialogueBrief{{"Hello", "World"}});
    EXPECT_EQ(spoken(item.speechItems), "Hello / World");
    EXPECT_EQ(fromJson<BriefItem>(toJson(item)), item);
    // The message is compared word for word, so its text can't change without this line.
    EXPECT_EQ(tests::errorOf<BriefMode>("{}"), "Unabled to decode enum.");
}

} // namespace tindrel

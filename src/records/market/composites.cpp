/*
 * Turns market records into scripts to be spoken. For one ticker it joins a sentence about the
 * quote with recent, filtered news; for the whole market it names the leading gainers and losers.
 * The helpers that build a sentence from a quote or from movers return an empty text when too
 * little is known, and the callers then leave that part out. Ticker phrases are drawn one after
 * another from the caller's generator, so the order of the draws and the length of the phrase
 * lists decide what a given seed says.
 */
#include "records/market/composites.h"

#include <QRegularExpression>

namespace tindrel
{
namespace
{

using namespace std::chrono_literals;

// Stands between the percentage and the price phrase. Each entry brings its own comma, so
// quoteSentence adds none.
const QStringList dayPhrases{"for the day,", "Today,", "On the daily,", ","};

// quoteSentence adds the dollar sign and the amount, so an entry ends just before them.
const QStringList pricePhrases{"It's current price is",
                               "It stands at",
                               "trading at",
                               "Priced at",
                               "It's current price is",
                               "It trades at",
                               "With a single share costing",
                               "Going for a share price of",
                               "With a share price of"};

const QStringList newsIntroductions{"Here are the latest headlines.",
                                    "Here's the latest.",
                                    "Here's what's going on.",
                                    "Here's what's making headlines.",
                                    "Here's what's in the news.",
                                    "Here's what's happening.",
                                    "Here's the news.",
                                    "This is the latest.",
                                    "This is what's going on.",
                                    "This is what's making headlines.",
                                    "This is what's in the news.",
                                    "This is what's happening.",
                                    "I'll share the latest.",
                                    "I'll share what's going on.",
                                    "I'll share what's making headlines.",
                                    "I'll share what's in the news.",
                                    "I'll share what's happening.",
                                    "Let's see the latest.",
                                    "Let's see what's going on.",
                                    "Let's see what's making headlines.",
                                    "Let's see what's in the news.",
                                    "Let's see what's happening.",
                                    ""};

// Matched anywhere in a source's name and without regard to case: "Benzinga" also keeps out
// "Benzinga Pro".
const QStringList excludedNewsSources{"Business Insider", "GuruFocus", "Benzinga",
                                      "CityNews",         "Manila",    "Lagos",
                                      "Jumbo News",       "Nigeria",   "IPN News Agency"};

// Hours convert to seconds without loss, here to 345600, which is the unit that addSecs takes.
constexpr std::chrono::seconds recentNews = 96h;

QString drawn(const QStringList &texts, QRandomGenerator &random)
{
    // The upper bound is exclusive, so the index runs from 0 to size - 1. An empty list has no
    // valid index and must not be passed.
    return texts[random.bounded(texts.size())];
}

// Without the legal form at its end.
QString spokenName(QString name)
{
    // The repeated group takes several endings in one match: "Acme, Inc. Class A" becomes "Acme".
    // A space or comma has to come before an ending, and nothing but space may follow it, so "Acme
    // Corporation" stays whole although it contains "Corp". Being static, the pattern is built
    // once.
    static const QRegularExpression legalForm(R"((?:[\s,]+(?:Incorporated|Inc\.?|Corp\.?|Class A))+\s*$)");
    return name.remove(legalForm);
}

// Needs a name and at least one of change and price. With -0.008 and 41.75 it can say "Acme is
// down 0.8% Today, trading at $41.75."; with the price alone, "Acme, trading at $41.75."; with the
// change alone, "Acme is down 0.8%."
QString quoteSentence(const TickerComposite::Micro &ticker, QRandomGenerator &random)
{
    const QString name = ticker.company ? spokenName(ticker.company->companyName.value_or(QString())) : "";
    // A missing quote becomes one with empty members, so the checks below cover both cases.
    const IEXQuote quote = ticker.quote.value_or(IEXQuote());
    if (name.isEmpty() || (!quote.changePercent && !quote.latestPrice))
        return {};
    QString sentence = name;
    if (quote.changePercent) {
        // The word carries the sign, hence the absolute value below. A change of exactly zero
        // counts as up.
        const QString direction = *quote.changePercent < 0 ? "down" : "up";
        sentence +=
            " is " + direction + ' ' + QString::number(std::abs(*quote.changePercent) * 100, 'f', 1) + '%';
    }
    if (quote.latestPrice) {
        // A day phrase is drawn only when there is a change for it to follow, so the number of
        // draws depends on the data. Keeping this draw and the next in separate statements fixes
        // their order, which operands of one + would not.
        sentence += quote.changePercent ? ' ' + drawn(dayPhrases, random) : QString(',');
        sentence += ' ' + drawn(pricePhrases, random) + " $" + QString::number(*quote.latestPrice, 'f', 2);
    }
    return sentence + '.';
}

bool isSpeakable(const IEXNews &article, const QDateTime &after)
{
    const bool isExcluded = std::ranges::any_of(excludedNewsSources, [&](const QString &source) {
        return article.source.contains(source, Qt::CaseInsensitive);
    });
    // The language has to be exactly "en", and an article dated exactly at the cutoff is already
    // too old.
    return !isExcluded && article.lang == "en" && article.datetime > after;
}

QString saying(const IEXNews &article)
{
    return article.source + " says: " + article.headline + '.';
}

// Has no full stop of its own, because newsText puts one between such sentences.
QString accordingTo(const IEXNews &article)
{
    return article.headline + ", according to " + article.source;
}

// The first article, and up to two more in one sentence each.
QString newsText(const QList<IEXNews> &articles, bool sourceFirst)
{
    // The caller has to pass at least one article, as first() needs one.
    const IEXNews &lead = articles.first();
    QString text = sourceFirst ? "From " + lead.source + ": " + lead.headline + '.' : saying(lead);
    QStringList others;
    // mid copes with short lists: one article gives no others, two give one. The others take a
    // different wording from the lead, so the same pattern isn't heard from start to end.
    for (const IEXNews &article : articles.mid(1, 2))
        others.append(sourceFirst ? saying(article) : accordingTo(article));
    return others.isEmpty() ? text : text + '\n' + others.join(". ");
}

// "Acme trading up 5.12 %, followed by Bolt"; empty when the first has no name.
QString moversText(const std::optional<TolerantList<IEXQuote>> &quotes)
{
    // Copies at most two quotes, so last() below is the second mover, or the first again when
    // there is only one.
    const QList<IEXQuote> movers = quotes ? quotes->mid(0, 2) : QList<IEXQuote>();
    if (movers.isEmpty() || movers.first().companyName.value_or(QString()).isEmpty())
        return {};
    QString text = *movers.first().companyName;
    if (const auto change = movers.first().changePercent) {
        const QString direction = *change < 0 ? "down" : "up";
        text += " trading " + direction + ' ' + QString::number(std::abs(*change) * 100, 'f', 2) + " %";
    }
    const QString second = movers.last().companyName.value_or(QString());
    // The size check keeps a single mover from being followed by itself.
    return movers.size() < 2 || second.isEmpty() ? text : text + ", followed by " + second;
}

} // namespace

// Returns a list of exactly one script, which is empty when neither a quote sentence nor news can
// be made. The quote comes first, then an introduction and the news, and the draws follow that
// order.
QList<Speech::Script> TickerComposite::Micro::speechVariants(QRandomGenerator &random) const
{
    Speech::Script script;
    if (const QString sentence = quoteSentence(*this, random); !sentence.isEmpty())
        script.append(Speech::Conversational{sentence});

    // Taken once, so all articles are measured against the same moment.
    const QDateTime cutoff = QDateTime::currentDateTimeUtc().addSecs(-recentNews.count());
    // A copy, since this method is const and the filter removes entries.
    QList<IEXNews> articles = news ? QList<IEXNews>(*news) : QList<IEXNews>();
    articles.removeIf([&](const IEXNews &article) { return !isSpeakable(article, cutoff); });
    if (!articles.isEmpty()) {
        script.append(Speech::Conversational{drawn(newsIntroductions, random)});
        script.append(Speech::News{newsText(articles, random.bounded(2) == 1)});
    }
    return {script};
}

std::optional<double> MacroComposite::Global::totalSectorPerformance() const
{
    // Missing sectors give no value, whereas an empty list gives 0.
    if (!sectorPerformances)
        return std::nullopt;
    double total = 0;
    // A plain sum and not an average: 0.01 and -0.004 give 0.006.
    for (const IEXSectorPerformance &sector : *sectorPerformances)
        total += sector.performance;
    return total;
}

// Draws nothing, so the same data gives the same words whatever generator is passed. Gainers and
// losers share one news item, a line for each.
QList<Speech::Script> MacroComposite::Global::speechVariants(QRandomGenerator &) const
{
    QStringList sentences;
    if (const QString text = moversText(gainers); !text.isEmpty())
        sentences.append("The hottest stock today is " + text);
    if (const QString text = moversText(losers); !text.isEmpty())
        sentences.append("Today's losers include: " + text);
    return {sentences.isEmpty() ? Speech::Script() : Speech::Script{Speech::News{sentences.join('\n')}}};
}

} // namespace tindrel

#include "records/market/briefing.h"

#include "core/endpoints.h"
#include "core/overloaded.h"
#include "core/web_address.h"

#include <QRegularExpression>

namespace tindrel
{

static QString titleOf(const BriefMode &mode, const QString &ofTicker, const QString &ofMarket)
{
    return std::visit(Overloaded{
                          [&](const TickerBrief &brief) {
                              const auto &company = brief.payload.company;
                              return company ? company->companyName.value_or(ofTicker) : ofTicker;
                          },
                          [&](const MacroBrief &) { return ofMarket; },
                          [](const NewsBrief &brief) { return brief.payload.news.headline; },
                          [](const DialogueBrief &brief) { return brief.payload.headline; },
                      },
                      mode);
}

QString titleOf(const BriefMode &mode)
{
    return titleOf(mode, "Asset Update", "Market Update");
}

std::optional<QStringList> speechResponseOf(const BriefMode &mode)
{
    return std::visit(
        [](const auto &brief) -> std::optional<QStringList> {
            const auto &response = brief.payload.speechResponse;
            return response ? std::optional<QStringList>(*response) : std::nullopt;
        },
        mode);
}

QString BriefItem::title() const
{
    return titleOf(briefMode, "Haldrick Ticker Update", "Markets Update");
}

std::optional<QString> BriefItem::subtitle() const
{
    if (const auto *ticker = std::get_if<TickerBrief>(&briefMode))
        return ticker->payload.company ? ticker->payload.company->symbol.value_or(QString()) : QString();
    if (const auto *article = std::get_if<NewsBrief>(&briefMode))
        return article->payload.news.source;
    return std::nullopt;
}

std::optional<QUrl> BriefItem::imageURL() const
{
    if (const auto *ticker = std::get_if<TickerBrief>(&briefMode)) {
        const auto &quote = ticker->payload.quote;
        return Endpoints::current().tickerLogo(quote ? quote->symbol.value_or(QString()) : QString());
    }
    if (const auto *article = std::get_if<NewsBrief>(&briefMode))
        return webAddress(article->payload.news.imageURL.value_or(QString()));
    return std::nullopt;
}

QString BriefableNews::spokenSource() const
{
    return News::siteName(QString(news.source).remove(QRegularExpression("^rss\\.")));
}

QList<Speech::Script> BriefableNews::speechVariants(QRandomGenerator &) const
{
    const QString source = spokenSource();
    const QString saying = source + " says that " + news.headline + '.';
    const QString accordingTo = news.headline + ", according to " + source + '.';
    const QString summary = '\n' + news.summary + '.';
    return {{Speech::News{saying + summary}},
            {Speech::News{accordingTo + summary}},
            {Speech::News{accordingTo}},
            {Speech::News{saying}}};
}

QList<Speech::Script> BriefDialogue::speechVariants(QRandomGenerator &) const
{
    return {{Speech::Conversational{headline}, Speech::Conversational{content}}};
}

} // namespace tindrel

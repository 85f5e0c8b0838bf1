/*
 * Converts the provider's article into the form the application passes around, and shortens the
 * names of sources.
 */
#include "records/market/news.h"

#include <QRegularExpression>

namespace tindrel
{

QString News::siteName(const QString &source)
{
    static const QRegularExpression marks(R"(^www\.|\.com$)");
    return QString(source).remove(marks);
}

News::Global IEXNews::asNewsGlobal() const
{
    // In UTC, so the id made from it doesn't depend on the time zone of `datetime`.
    const QString date = datetime.toUTC().toString("yyyy-MM-dd HH:mm:ss '+0000'");
    return {.id = date + url,
            .publishDate = datetime,
            .headline = headline,
            .source = source,
            .url = url,
            .summary = summary,
            .related = related,
            .imageURL = image,
            .lang = lang,
            .hasPaywall = {}};
}

} // namespace tindrel

#pragma once

#include "core/if_readable.h"

namespace tindrel
{

namespace News
{

enum class NewsType { macro, micro };
BOOST_DESCRIBE_ENUM(NewsType, macro, micro)

// An article as the application passes it around.
struct Global {
    QString id;
    QDateTime publishDate;
    QString headline;
    QString source;
    QString url;
    QString summary;
    IfReadable<QString> related;
    IfReadable<QString> imageURL;
    IfReadable<QString> lang;
    IfReadable<bool> hasPaywall;
    bool operator==(const Global &) const = default;
};
BOOST_DESCRIBE_STRUCT(Global, (),
                      (id, publishDate, headline, source, url, summary, related, imageURL, lang, hasPaywall))

// A source without what marks it as a site: "www.lantern.com" is "lantern".
QString siteName(const QString &source);

} // namespace News

// The same as the market's provider delivers it.
struct IEXNews {
    QDateTime datetime;
    QString headline;
    QString source;
    QString url;
    QString summary;
    QString related;
    IfReadable<QString> image;
    QString lang;
    bool operator==(const IEXNews &) const = default;

    News::Global asNewsGlobal() const;
};
BOOST_DESCRIBE_STRUCT(IEXNews, (), (datetime, headline, source, url, summary, related, image, lang))

} // namespace tindrel

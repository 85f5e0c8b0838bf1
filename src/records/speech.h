#pragma once

#include "records/bare_union.h"

namespace tindrel::Speech
{

struct News {
    static constexpr auto caseName = "news";
    QString text;
    bool operator==(const News &) const = default;
};
BOOST_DESCRIBE_STRUCT(News, (), (text))

struct Conversational {
    static constexpr auto caseName = "conversational";
    QString text;
    bool operator==(const Conversational &) const = default;
};
BOOST_DESCRIBE_STRUCT(Conversational, (), (text))

struct Pause {
    static constexpr auto caseName = "pause";
    qint64 durationMS = 0;
    bool operator==(const Pause &) const = default;
};
BOOST_DESCRIBE_STRUCT(Pause, (), (durationMS))

struct Standard {
    static constexpr auto caseName = "standard";
    QString text;
    bool operator==(const Standard &) const = default;
};
BOOST_DESCRIBE_STRUCT(Standard, (), (text))

// A text in a manner of speaking, or a pause.
using Item = std::variant<News, Conversational, Pause, Standard>;

// What is said one after the other. Whatever can be spoken in several ways brings its `speechVariants`.
using Script = QList<Item>;

// What is to be read aloud, and by which voice.
struct Request {
    QString voice;
    QList<Item> items;
    bool operator==(const Request &) const = default;
};
BOOST_DESCRIBE_STRUCT(Request, (), (voice, items))

QString ssml(const Item &item);
QString speakDocument(const Item &item);
QString identifier(const Item &item); // of the content, at most 254 characters
QString sanitize(const QString &text);

} // namespace tindrel::Speech

namespace tindrel
{

template <>
struct Codec<Speech::Item> {
    static Speech::Item read(const QJsonValue &json, DateForm dates)
    {
        return BareUnion<Speech::Item>::read(json, dates, "Unable to decode speech enum.");
    }
    static QJsonValue write(const Speech::Item &item, DateForm dates)
    {
        return BareUnion<Speech::Item>::write(item, dates);
    }
};

} // namespace tindrel

#pragma once

#include "records/user_micro.h"

#include <QUrl>

namespace tindrel
{

struct UserFound {
    static constexpr auto caseName = "user";
    User::Micro _0;
    bool operator==(const UserFound &) const = default;
};
BOOST_DESCRIBE_STRUCT(UserFound, (), (_0))

struct WebCompletion {
    static constexpr auto caseName = "webCompletion";
    QString _0;
    bool operator==(const WebCompletion &) const = default;
};
BOOST_DESCRIBE_STRUCT(WebCompletion, (), (_0))

// The typed text itself, read as an address. It never travels.
struct WebURL {
    QUrl _0;
    bool operator==(const WebURL &) const = default;
};

// What the search field offers while the user types.
struct SearchResult {
    std::variant<UserFound, WebCompletion, WebURL> payload;
    bool operator==(const SearchResult &) const = default;

    std::optional<QString> id() const;
    QString title() const;
    std::optional<QString> subtitle() const;
    std::optional<QString> imageURLString() const;
};

template <>
struct Codec<SearchResult> {
    static SearchResult read(const QJsonValue &json, DateForm dates);
    static QJsonValue write(const SearchResult &result, DateForm dates);
};

// The icon of the site that an address belongs to.
std::optional<QUrl> faviconURL(const QUrl &address);

} // namespace tindrel

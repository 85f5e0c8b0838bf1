/*
 * Answers what a search result shows by visiting its payload, one lambda for each case.
 * `Travelling` is the payload without `WebURL` and stands for what JSON may hold: reading decodes
 * it and widens it into a `SearchResult`, and writing narrows back to it and throws for an
 * address.
 */
#include "records/search_result.h"

#include "core/overloaded.h"
#include "core/web_address.h"

namespace tindrel
{

using Travelling = std::variant<UserFound, WebCompletion>;

std::optional<QString> SearchResult::id() const
{
    using Text = std::optional<QString>;
    // The lambdas spell out `Text` because `std::visit` needs one return type, and `std::nullopt`
    // and a `QString` would differ.
    return std::visit(Overloaded{
                          [](const UserFound &found) -> Text {
                              // A user may come without an id, so callers cannot count on each
                              // result having one.
                              if (!found._0.id)
                                  return std::nullopt;
                              return idText(*found._0.id);
                          },
                          [](const WebCompletion &completion) -> Text { return completion._0; },
                          [](const WebURL &page) -> Text { return withoutPassword(page._0).toString(); },
                      },
                      payload);
}

QString SearchResult::title() const
{
    return std::visit(Overloaded{
                          [](const UserFound &found) { return found._0.username.value_or("Anonymous"); },
                          [](const WebCompletion &completion) { return completion._0; },
                          [](const WebURL &address) { return address._0.path(); },
                      },
                      payload);
}

std::optional<QString> SearchResult::subtitle() const
{
    using Text = std::optional<QString>;
    return std::visit(Overloaded{
                          [](const UserFound &found) -> Text { return found._0.name; },
                          [](const WebCompletion &) -> Text { return "Google Search"; },
                          [](const WebURL &) -> Text { return "Visit Site"; },
                      },
                      payload);
}

std::optional<QString> SearchResult::imageURLString() const
{
    if (const auto *found = std::get_if<UserFound>(&payload))
        return found->_0.profilePicURL;
    const auto *address = std::get_if<WebURL>(&payload);
    // Completions, and addresses without a host, both end up empty here.
    const auto icon = address ? faviconURL(address->_0) : std::nullopt;
    if (!icon)
        return std::nullopt;
    return icon->toString();
}

SearchResult Codec<SearchResult>::read(const QJsonValue &json, DateForm dates)
{
    return std::visit([](auto result) { return SearchResult{std::move(result)}; },
                      decode<Travelling>(json, dates));
}

QJsonValue Codec<SearchResult>::write(const SearchResult &result, DateForm dates)
{
    // For an address the exact overload wins over the generic one. The generic one puts the case
    // into `Travelling` again, so that it is encoded as a union and its case is named.
    return std::visit(Overloaded{
                          [](const WebURL &) -> QJsonValue {
                              throw CodingError(
                                  "Case 'webURL' cannot be encoded because it is not defined in CodingKeys.");
                          },
                          [dates](const auto &travelling) { return encode(Travelling(travelling), dates); },
                      },
                      result.payload);
}

std::optional<QUrl> faviconURL(const QUrl &address)
{
    if (address.host().isEmpty())
        return std::nullopt;
    return QUrl("https://" + address.host(QUrl::FullyEncoded) + "/favicon.ico");
}

} // namespace tindrel

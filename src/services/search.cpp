#include "services/search.h"

#include "core/overloaded.h"
#include "core/web_address.h"

#include <QRegularExpression>

namespace tindrel
{

static std::optional<QUrl> typedAddress(QString text)
{
    text = text.trimmed();
    if (!text.contains('.') && !text.contains("http"))
        return std::nullopt;
    text.replace("http://", "https://");
    if (!text.contains("https://"))
        text.prepend("https://");
    return webAddress(text);
}

// Also before the rest is typed. "http://localhost:8080 refused" and "no answer from http://localhost:8080" are words to
// search for.
static bool holdsPassword(const QString &text)
{
    static const QRegularExpression pattern(R"(^\s*\w+://[^/\s]*:(?!\s|\d+\s))" // https://ada:secret
                                            R"(|:(?!//)\S*@)");                 // ada:secret@
    return text.contains(pattern);
}

// One word such as ada:secret, before "@example.org" is typed, or re:meeting.
static bool mayBecomePassword(const QString &text)
{
    static const QRegularExpression pattern(R"(^\s*[^\s:]+:(?!//)\S+\s*$)");
    return text.contains(pattern);
}

Search::Search(RequestClient &client, Router &router, WebPages &pages, const Endpoints &endpoints,
               QObject *parent)
    : QObject(parent)
    , m_client(client)
    , m_router(router)
    , m_pages(pages)
    , m_webSearch(endpoints.webSearch)
{
}

QCoro::Task<QList<SearchResult>> Search::search(QString text)
{
    QList<SearchResult> results;
    if (text.isEmpty())
        co_return results;
    if (const auto address = typedAddress(text))
        results.append({WebURL{*address}});
    if (holdsPassword(text))
        co_return results; // for that page alone
    if (mayBecomePassword(text)) {
        results.append({WebCompletion{text}}); // as the service would, which isn't asked
        co_return results;
    }
    try {
        const Request search = Request::get("/search/{text}", {text});
        results += co_await m_client.request<TolerantList<SearchResult>>(search);
    } catch (const Cancelled &) {
        throw;
    } catch (const Error &error) {
        logFailure("search", error);
    }
    co_return results;
}

void Search::openSearchResult(const SearchResult &result)
{
    std::visit(Overloaded{
                   [this](const UserFound &user) {
                       if (user._0.id)
                           m_router.open(routes::User{*user._0.id});
                   },
                   [this](const WebCompletion &completion) {
                       QUrl page = m_webSearch;
                       page.setQuery("q=" + QString::fromLatin1(QUrl::toPercentEncoding(completion._0)));
                       m_pages.open(page);
                   },
                   [this](const WebURL &address) { m_pages.open(address._0); },
               },
               result.payload);
}

} // namespace tindrel

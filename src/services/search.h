#pragma once

#include "core/endpoints.h"
#include "net/request_client.h"
#include "records/search_result.h"
#include "services/router.h"
#include "services/web_pages.h"

namespace tindrel
{

// What the search field offers for a text, and where each result leads.
class Search : public QObject
{
    Q_OBJECT

public:
    Search(RequestClient &client, Router &router, WebPages &pages,
           const Endpoints &endpoints = Endpoints::current(), QObject *parent = nullptr);

    // The text itself where it can be an address, then what the service knows. Without the service, the first
    // alone.
    QCoro::Task<QList<SearchResult>> search(QString text);

    void openSearchResult(const SearchResult &result);

private:
    RequestClient &m_client;
    Router &m_router;
    WebPages &m_pages;
    QUrl m_webSearch;
};

} // namespace tindrel

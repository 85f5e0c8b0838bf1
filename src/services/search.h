#pragma once

#include "core/endpoints.h"
#include "net/request_client.h"
#include "records/search_result.h"
#include "services/router.h"

namespace tindrel
{

// What the search field offers for a text, and where each result leads.
class Search : public QObject
{
    Q_OBJECT

public:
    Search(RequestClient &client, Router &router, const Endpoints &endpoints = Endpoints::current(),
           QObject *parent = nullptr);

    // The text itself where it can be an address, then what the service knows. Without the service, the first
    // alone.
    QCoro::Task<QList<SearchResult>> search(QString text);

    void openSearchResult(const SearchResult &result);

signals:
    // For the browser. While none listens, pages open in the system's browser.
    void openTab(const QUrl &url);

private:
    void openPage(const QUrl &url);

    RequestClient &m_client;
    Router &m_router;
    QUrl m_webSearch;
};

} // namespace tindrel

#pragma once

#include "core/record.h"

#include <QPointer>

namespace tindrel
{

// A tab of the browser. Tabs are the same when their ids are, whatever they show.
struct BrowserTab {
    QUuid id = QUuid::createUuid();
    NotCoded<QPointer<QObject>> webView; // none until the tab is first selected
    std::optional<QUrl> currentURL;
    QString urlString; // where the tab leads: what was typed, then the address of the page shown
    bool renderGlass = true;
    std::optional<QString> title; // of the page that was shown last
    QUrl openedFor;               // what the tab was made to show, in full; of this run only
    bool leadsBack = false;       // at its beginning, to the page of the application that opened it

    QObject *view() const { return webView.value.value_or(nullptr); }
    bool operator==(const BrowserTab &other) const { return id == other.id; }
};
BOOST_DESCRIBE_STRUCT(BrowserTab, (), (id, webView, currentURL, urlString, renderGlass, title))

struct TabGroup {
    TolerantList<BrowserTab> tabs;
};
BOOST_DESCRIBE_STRUCT(TabGroup, (), (tabs))

// Where typed text leads: to the address that it is, or to what the web search finds for it.
QString addressFor(const QString &text, const QUrl &webSearch);

} // namespace tindrel

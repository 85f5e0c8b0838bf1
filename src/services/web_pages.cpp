#include "services/web_pages.h"

#include "core/web_address.h"
#include "services/open_with_desktop.h"

#include <QMetaMethod>

namespace tindrel
{

WebPages::WebPages(Presenter &presenter, QObject *parent) : QObject(parent), m_presenter(presenter) {}

void WebPages::open(const QUrl &address)
{
    const auto page = webAddress(address.toString());
    if (page && isSignalConnected(QMetaMethod::fromSignal(&WebPages::openTab)))
        emit openTab(*page);
    else
        openInBrowser(address);
}

void WebPages::openInBrowser(const QUrl &address)
{
    const auto page = webAddress(address.toString());
    if (!page)
        m_presenter.explain({.headline = "Unable to open page",
                             .message = "This is not the address of a web page.",
                             .iconImage = "exclamationmark.triangle"});
    else if (!openWithDesktop(*page))
        m_presenter.explain({.headline = "This desktop has no browser",
                             .message = withoutPassword(*page).toString(),
                             .iconImage = "globe"});
}

} // namespace tindrel

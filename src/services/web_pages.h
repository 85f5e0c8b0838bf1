#pragma once

#include "services/presenter.h"
#include "services/qml_instance.h"

namespace tindrel
{

// Opens a page of the web that somebody chose: in a tab of the browser, or in the system's own while no
// browser listens. Only http and https, as the address may come from a stranger.
//
//   pages.open(address);              // C++
//   WebPages.open(link)               // QML
class WebPages : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    TINDREL_PROVIDED(WebPages)

public:
    explicit WebPages(Presenter &presenter, QObject *parent = nullptr);

    Q_INVOKABLE void open(const QUrl &address);
    Q_INVOKABLE void openInBrowser(const QUrl &address); // always the system's own

signals:
    void openTab(const QUrl &url); // for the browser

private:
    Presenter &m_presenter;
};

} // namespace tindrel

#pragma once

#include "services/route.h"

#include <QObject>
#include <QUrl>

namespace tindrel
{

// Which page the window shows, and the pages before and after it. See route.h for the routes.
class Router : public QObject
{
    Q_OBJECT
    Q_PROPERTY(QString path READ path NOTIFY routeChanged)
    Q_PROPERTY(QString title READ title NOTIFY titleChanged)
    Q_PROPERTY(QString subtitle READ subtitle NOTIFY titleChanged)
    Q_PROPERTY(QString tab READ tab NOTIFY routeChanged)
    Q_PROPERTY(bool topBar READ topBar NOTIFY routeChanged)
    Q_PROPERTY(bool bottomBar READ bottomBar NOTIFY routeChanged)
    Q_PROPERTY(bool barBackground READ barBackground NOTIFY routeChanged)
    Q_PROPERTY(bool backward READ backward NOTIFY routeChanged)   // the page has a control that steps back
    Q_PROPERTY(bool dismisses READ dismisses NOTIFY routeChanged) // or one that closes it
    Q_PROPERTY(bool forwardBackward READ forwardBackward WRITE setForwardBackward NOTIFY controlsChanged)
    Q_PROPERTY(bool hidesMenuButton READ hidesMenuButton WRITE setHidesMenuButton NOTIFY controlsChanged)
    Q_PROPERTY(bool canGoBack READ canGoBack NOTIFY routeChanged)
    Q_PROPERTY(bool canGoForward READ canGoForward NOTIFY routeChanged)

public:
    explicit Router(QObject *parent = nullptr);

    const Route &route() const { return m_history[m_index]; }
    const std::vector<Route> &history() const { return m_history; }

    template <typename Page>
    const Page *routeAs() const // nullptr while another page is shown
    {
        return std::get_if<Page>(&route());
    }

    // Opening the route that is shown adds no entry; `reopened` tells the page.
    void open(const Route &route);
    Q_INVOKABLE void open(const QString &path);

    void replace(const Route &route); // the page shown makes way, and is no step back

    Q_INVOKABLE bool goBack(); // false at the first page
    Q_INVOKABLE bool goForward();
    Q_INVOKABLE void leave(); // what that control does

    // A session begins or ends: nothing leads back to what was shown before.
    void restart(const Route &first);

    // Titles that only the loaded page knows, until another page is shown.
    Q_INVOKABLE void setTitle(const QString &title, const QString &subtitle = {});

    // Controls that only the page itself knows it needs, until another page is shown.
    void setForwardBackward(bool shown); // a step back, and one forward again
    void setHidesMenuButton(bool hidden);

    const QString &path() const { return m_info.path; }
    const QString &title() const { return m_info.title; }
    const QString &subtitle() const { return m_info.subtitle; }
    const QString &tab() const { return m_info.tab; }
    bool topBar() const { return m_info.bars.top; }
    bool bottomBar() const { return m_info.bars.bottom; }
    bool barBackground() const { return m_info.bars.background; }
    bool backward() const { return m_info.backward; }
    bool dismisses() const { return !m_info.dismissesTo.isEmpty(); }
    bool forwardBackward() const { return m_info.forwardBackward; }
    bool hidesMenuButton() const { return m_info.hidesMenuButton; }
    bool canGoBack() const { return m_index > 0; }
    bool canGoForward() const { return m_index + 1 < m_history.size(); }

signals:
    void opening(
        const Route &route); // a page of its own, and no step to one that was left; `route()` is still here
    void routeChanged();
    void titleChanged();
    void controlsChanged();
    void reopened();

private:
    void show(size_t index);

    std::vector<Route> m_history; // never empty
    size_t m_index = 0;
    RouteInfo m_info;
};

} // namespace tindrel

#include "services/router.h"

#include <QDebug>

namespace tindrel
{

namespace
{
constexpr size_t longestHistory = 100;
}

Router::Router(QObject *parent) : QObject(parent), m_history{routes::Splash{}}, m_info(describe(route())) {}

void Router::open(const Route &route)
{
    if (route == this->route()) {
        emit reopened();
        return;
    }
    emit opening(route);
    m_history.erase(m_history.begin() + qsizetype(m_index) + 1, m_history.end());
    m_history.push_back(route);
    if (m_history.size() > longestHistory)
        m_history.erase(m_history.begin());
    show(m_history.size() - 1);
}

void Router::open(const QString &path)
{
    if (const auto route = routeFromPath(path))
        open(*route);
    else
        qWarning().noquote() << "[Router] There is no page" << path;
}

void Router::replace(const Route &route)
{
    m_history[m_index] = route;
    show(m_index);
}

bool Router::goBack()
{
    if (!canGoBack())
        return false;
    show(m_index - 1);
    return true;
}

bool Router::goForward()
{
    if (!canGoForward())
        return false;
    show(m_index + 1);
    return true;
}

void Router::leave()
{
    if (dismisses())
        open(m_info.dismissesTo);
    else
        goBack();
}

void Router::restart(const Route &first)
{
    m_history = {first};
    show(0);
}

void Router::setTitle(const QString &title, const QString &subtitle)
{
    m_info.title = title;
    m_info.subtitle = subtitle;
    emit titleChanged();
}

void Router::setForwardBackward(bool shown)
{
    m_info.forwardBackward = shown;
    emit controlsChanged();
}

void Router::setHidesMenuButton(bool hidden)
{
    m_info.hidesMenuButton = hidden;
    emit controlsChanged();
}

void Router::show(size_t index)
{
    m_index = index;
    m_info = describe(route());
    emit routeChanged();
    emit titleChanged();
    emit controlsChanged();
}

} // namespace tindrel

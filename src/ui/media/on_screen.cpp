#include "ui/media/on_screen.h"

#include <QEvent>
#include <algorithm>

namespace tindrel
{

static QList<OnScreen *> all;

static void lookAgain()
{
    for (OnScreen *screen : QList(all))
        screen->look();
}

OnScreen::OnScreen(QObject *parent) : QObject(parent)
{
    all.append(this);
    connect(this, &OnScreen::coversChanged, lookAgain);
}

OnScreen::~OnScreen()
{
    all.removeOne(this);
    if (m_covers)
        lookAgain();
}

void OnScreen::setItem(QQuickItem *item)
{
    if (m_item == item)
        return;
    if (m_item)
        m_item->disconnect(this);
    m_item = item;
    if (item) {
        connect(item, &QQuickItem::visibleChanged, this, &OnScreen::look);
        connect(item, &QQuickItem::windowChanged, this, &OnScreen::followWindow);
    }
    followWindow();
    emit itemChanged();
}

void OnScreen::followWindow()
{
    if (m_window) {
        m_window->removeEventFilter(this);
        m_window->disconnect(this);
    }
    m_window = m_item ? m_item->window() : nullptr;
    if (m_window) {
        m_window->installEventFilter(this);
        connect(m_window, &QWindow::visibilityChanged, this, &OnScreen::look);
    }
    look();
}

bool OnScreen::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Expose)
        look();
    return false;
}

bool OnScreen::isCovered() const
{
    return std::ranges::any_of(all, [this](const OnScreen *other) {
        return other->m_covers && other->m_item && other->m_window == m_window && other->m_item != m_item &&
               !other->m_item->isAncestorOf(m_item);
    });
}

void OnScreen::look()
{
    const bool isSeen = m_item && m_item->isVisible() && m_window && m_window->isExposed() &&
                        m_window->visibility() != QWindow::Minimized && !isCovered();
    if (std::exchange(m_isSeen, isSeen) != isSeen)
        emit isSeenChanged();
}

} // namespace tindrel

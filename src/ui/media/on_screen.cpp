/*
 * Works out whether an item can be seen and reports changes. Every OnScreen is in one list,
 * through which those that cover others are found; when a cover changes or goes, all of them look
 * again. Signals and events of the item and its window lead to look(), which alone sets m_isSeen.
 */
#include "ui/media/on_screen.h"

#include <QAnimationDriver>
#include <QEvent>
#include <QtQuick/private/qsgrenderloop_p.h>
#include <algorithm>

namespace tindrel
{

static QList<OnScreen *> all;

static void lookAgain()
{
    // A copy, because look() emits a signal whose handlers may add another OnScreen to the list.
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
    // Taken out first, so that it no longer counts as a cover when the others look.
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
        connect(m_window, &QQuickWindow::afterAnimating, this, &OnScreen::look); // whatever moves is painted
        // With a threaded render loop this signal comes from the render thread; the context object
        // brings the call to the thread that also reads m_painting.
        connect(m_window, &QQuickWindow::beforeFrameBegin, this, [this] { m_painting.start(); });
        connect(m_window, &QQuickWindow::afterFrameEnd, this, [this] { m_painting.invalidate(); });
    }
    look();
}

bool OnScreen::eventFilter(QObject *, QEvent *event)
{
    // A window has no signal for being exposed, only this event, which is passed on untouched.
    if (event->type() == QEvent::Expose)
        look();
    return false;
}

bool OnScreen::isPainting() const
{
    constexpr int longest = 1000; // a frame that is given up has no end
    const QAnimationDriver *animations = QSGRenderLoop::instance()->animationDriver();
    const bool isAnimated = animations && animations->isRunning();
    return !isAnimated && m_painting.isValid() && !m_painting.hasExpired(longest);
}

bool OnScreen::isScrolledAway() const
{
    QRectF seen(QPointF(), m_window->size());
    for (const QQuickItem *item = m_item; item; item = item->parentItem()) {
        // Only ancestors that clip cut anything off: an item at 300 to 400 in a clipping list that
        // shows 0 to 240 leaves an empty rectangle.
        if (item == m_item || item->clip())
            seen &= item->mapRectToScene(item->boundingRect());
    }
    return seen.isEmpty();
}

bool OnScreen::isCovered() const
{
    return std::ranges::any_of(all, [this](const OnScreen *other) {
        // A cover hides neither its own item nor what lies inside that.
        return other->m_covers && other->m_item && other->m_window == m_window && other->m_item != m_item &&
               !other->m_item->isAncestorOf(m_item);
    });
}

void OnScreen::look()
{
    // The order matters: isScrolledAway() uses m_window without a check of its own.
    const bool isSeen = m_item && m_item->isVisible() && m_window && m_window->isExposed() &&
                        m_window->visibility() != QWindow::Minimized && !isScrolledAway() && !isCovered();
    if (std::exchange(m_isSeen, isSeen) != isSeen)
        emit isSeenChanged();
}

} // namespace tindrel

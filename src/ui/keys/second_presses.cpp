#include "ui/keys/second_presses.h"

#include "ui/keys/typing.h"

#include <QAccessible>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QQuickItem>
#include <QQuickWindow>
#include <QStyleHints>
#include <ranges>

namespace tindrel
{

// The layer of all popups lies over the whole window, and hands on what is beside them unless one is modal.
static bool holdsModalPopup(const QQuickItem &layer)
{
    return std::ranges::any_of(layer.childItems(), [](const QQuickItem *item) {
        return item->inherits("QQuickPopupItem") && item->isVisible() &&
               item->parent()->property("modal").toBool();
    });
}

static bool takesPresses(const QQuickItem &item)
{
    if (item.inherits("QQuickOverlay"))
        return holdsModalPopup(item);
    const auto hearsTaps = [](const QObject *part) { return part->inherits("QQuickTapHandler"); };
    const bool isOn = item.property("enabled").toBool(); // a mouse area has one of its own
    return isOn &&
           (item.acceptedMouseButtons() & Qt::LeftButton || std::ranges::any_of(item.children(), hearsTaps));
}

// What takes a press at this place of the window.
static QQuickItem *itemAt(QPointF place, QQuickItem &within)
{
    const bool isThere = within.contains(within.mapFromScene(place));
    if (!within.isVisible() || !within.isEnabled() || (within.clip() && !isThere))
        return nullptr;
    QList<QQuickItem *> children = within.childItems();
    std::ranges::stable_sort(children, {}, &QQuickItem::z);
    for (QQuickItem *child : children | std::views::reverse) {
        if (QQuickItem *item = itemAt(place, *child))
            return item;
    }
    return isThere && takesPresses(within) ? &within : nullptr;
}

static QQuickItem *buttonAround(QQuickItem *item)
{
    while (item && !item->inherits("QQuickAbstractButton"))
        item = item->parentItem();
    return item;
}

// What it does, as it is read out. A number in there may count the presses.
static QString nameOf(QQuickItem &button)
{
    const QAccessibleInterface *spoken = QAccessible::queryAccessibleInterface(&button);
    QString name = spoken ? spoken->text(QAccessible::Name) : QString();
    return name.removeIf([](QChar character) { return character.isDigit(); });
}

static bool areApart(QPointF place, QPointF other) // by more than a hand trembles
{
    return (place - other).manhattanLength() >= QGuiApplication::styleHints()->startDragDistance();
}

static bool isDrag(const QEventPoint &point)
{
    return areApart(point.globalPosition(), point.globalPressPosition());
}

SecondPresses::Means SecondPresses::meansOf(const QKeyEvent &event)
{
    switch (event.key()) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
        return Return;
    case Qt::Key_Space:
        return Space;
    case Qt::Key_Delete:
        return Delete;
    default:
        return Other;
    }
}

SecondPresses::Press SecondPresses::pressOn(QQuickItem *item)
{
    QQuickItem *button = buttonAround(item);
    if (!button)
        return {.met = item};
    return {.met = button, .parent = button->parentItem(), .name = nameOf(*button)};
}

SecondPresses::Press SecondPresses::pressOf(const QPointerEvent &event, const QQuickWindow &window)
{
    const auto *mouse =
        event.type() == QEvent::MouseButtonPress ? static_cast<const QMouseEvent *>(&event) : nullptr;
    if (mouse && mouse->button() != Qt::LeftButton)
        return {};
    const QEventPoint &point = event.points().constFirst();
    Press press = pressOn(itemAt(point.position(), *window.contentItem()));
    press.means = Pointer;
    press.time = event.timestamp();
    press.place = point.globalPosition();
    press.window = &window;
    return press;
}

SecondPresses::Press SecondPresses::pressOf(const QKeyEvent &event, const QQuickWindow &window)
{
    Press press = pressOn(window.activeFocusItem());
    press.means = meansOf(event);
    press.time = event.timestamp();
    return press;
}

bool SecondPresses::meetTheSame(const Press &first, const Press &press)
{
    const bool isGone = !first.met || !first.met->isVisible();
    return first.met == press.met || (isGone && first.parent && first.parent == press.parent); // made anew
}

// Somebody has moved on to what doesn't reach to the place of the last press, or lies around what is still there. The
// last one may have closed its window, such as the list of a web page: then any other place will do.
bool SecondPresses::movedOn(const Press &last, const Press &press)
{
    if (press.means != Pointer || !press.met)
        return false;
    if (last.window != press.window && areApart(last.place, press.place))
        return true;
    if (!press.met->contains(press.met->mapFromGlobal(last.place)))
        return true;
    QQuickItem &page = *press.met->window()->contentItem();
    const Press there = pressOn(itemAt(page.mapFromGlobal(last.place), page));
    return there.met != press.met && meetTheSame(last, there);
}

bool SecondPresses::isInRow(const Press &press) const
{
    const bool hasOwnTime = press.means == Pointer && press.time.told != 0; // not all tell one
    const auto pauseSince = [&](const Moment &earlier) {
        return hasOwnTime ? press.time.told - earlier.told : quint64(press.time.since(earlier));
    };
    const quint64 interval = QGuiApplication::styleHints()->mouseDoubleClickInterval();
    return press.means != Other && press.means == m_taken.means && pauseSince(m_latest) <= interval &&
           pauseSince(m_taken.time) <= 2 * interval;
}

bool SecondPresses::refuses(const Press &press)
{
    const bool isForTheSame = meetTheSame(m_taken, press) && m_taken.name == press.name;
    const bool isRefused = isInRow(press) && !isForTheSame && !movedOn(m_taken, press);
    m_latest = press.time;
    if (!isRefused)
        m_taken = press;
    m_refused = isRefused ? press.means : Other;
    return isRefused;
}

bool SecondPresses::takes(QObject &receiver, QEvent &event)
{
    const auto *window = receiver.isWindowType() ? qobject_cast<QQuickWindow *>(&receiver) : nullptr;
    if (!window)
        return false;
    switch (event.type()) {
    case QEvent::MouseButtonPress:
    case QEvent::TouchBegin:
        return refuses(pressOf(static_cast<QPointerEvent &>(event), *window));
    case QEvent::MouseButtonRelease:
    case QEvent::TouchEnd:
        if (isDrag(static_cast<QPointerEvent &>(event).points().constFirst()))
            m_taken = {}; // the next press is none that follows a press
        return m_refused == Pointer;
    case QEvent::MouseButtonDblClick: // belongs to its press
        return m_refused == Pointer;
    case QEvent::ShortcutOverride: { // comes before each press of a key
        const auto &key = static_cast<QKeyEvent &>(event);
        const bool isRefused = !isModifier(key.key()) && refuses(pressOf(key, *window));
        if (isRefused)
            event.accept(); // and there is no shortcut
        return isRefused;
    }
    case QEvent::KeyPress:
    case QEvent::KeyRelease: {
        const Means means = meansOf(static_cast<QKeyEvent &>(event));
        return means != Other && means == m_refused;
    }
    default:
        return false;
    }
}

} // namespace tindrel

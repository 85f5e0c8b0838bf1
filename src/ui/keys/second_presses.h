#pragma once

#include "ui/keys/moment.h"

#include <QPointF>
#include <QPointer>

class QEvent;
class QKeyEvent;
class QObject;
class QPointerEvent;
class QQuickItem;
class QQuickWindow;

namespace tindrel
{

// Whoever presses twice in a row means one thing: the second press of the mouse, a finger, Return, Space or Delete is
// for what the first one met. Where something else has come since, it does nothing.
//
// In a row are presses within the desktop's time for a double click, for as long as a triple click takes: whoever
// presses on after that means what is there now.
class SecondPresses
{
public:
    bool takes(QObject &receiver, QEvent &event);

private:
    enum Means { Other, Pointer, Return, Space, Delete };
    struct Press {
        Means means = Other;
        Moment time;
        QPointF place; // of the pointer, on the screen
        QPointer<const QQuickWindow> window;
        QPointer<QQuickItem> met;
        QPointer<QQuickItem> parent; // of a button, which may be made anew there,
        QString name;                // or become another one
    };
    static Means meansOf(const QKeyEvent &event);
    static Press pressOn(QQuickItem *item);
    static Press pressOf(const QPointerEvent &event, const QQuickWindow &window);
    static Press pressOf(const QKeyEvent &event, const QQuickWindow &window);
    static bool meetTheSame(const Press &first, const Press &press);
    static bool movedOn(const Press &last, const Press &press);
    bool isInRow(const Press &press) const; // with the last one that wasn't refused
    bool refuses(const Press &press);

    Press m_taken;           // the last one that wasn't refused
    Moment m_latest;         // of the last one of all
    Means m_refused = Other; // until it is let go
};

} // namespace tindrel

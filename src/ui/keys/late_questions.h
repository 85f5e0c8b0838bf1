#pragma once

#include "ui/keys/moment.h"

#include <QPointer>

class QEvent;
class QInputMethodEvent;
class QKeyEvent;
class QObject;
class QQuickItem;

namespace tindrel
{

// Whoever types doesn't always look up: what goes on from a text without a pause does nothing in a question that has
// come meanwhile, and nothing elsewhere. A pause is longer than the desktop's time for a double click.
//
// A question that follows anything else (Return, Escape, a shortcut, a click, a key where there is no text) may be what
// the user asked for, and can be answered at once: unless a letter that finds no text there tells that he types on.
//
// A question is an item whose `isQuestion` is true.
class LateQuestions
{
public:
    bool takes(QObject &receiver, QEvent &event);

private:
    bool isNew(const QQuickItem *question) const;
    bool refuses(const QKeyEvent &key, QQuickItem *focused);
    bool refuses(const QInputMethodEvent &text, QQuickItem *focused);

    QPointer<QQuickItem> m_question; // that had the last key which wasn't refused, if one did
    bool m_typesText = false;        // as that key did
    Moment m_latest;                 // of the last key of all
};

} // namespace tindrel

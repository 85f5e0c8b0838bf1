#pragma once

#include <QElapsedTimer>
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
    LateQuestions();

    bool takes(QObject &receiver, QEvent &event);

private:
    bool isNew(const QQuickItem *question) const;
    bool refuses(const QKeyEvent &key, QQuickItem *focused);
    bool refuses(const QInputMethodEvent &text, QQuickItem *focused);
    void note(qint64 time);

    QPointer<QQuickItem> m_question; // that had the last key which wasn't refused, if one did
    bool m_typesText = false;        // as that key did
    qint64 m_latest = 0;   // time of the last key of all, by its event: a busy window hears of it late
    QElapsedTimer m_heard; // since then
};

} // namespace tindrel

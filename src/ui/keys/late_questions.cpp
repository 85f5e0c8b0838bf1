#include "ui/keys/late_questions.h"

#include "ui/keys/typing.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QKeyEvent>
#include <QQuickItem>
#include <QStyleHints>
#include <QWindow>

namespace tindrel
{

static QQuickItem *questionAround(QQuickItem *item)
{
    while (item && !item->property("isQuestion").toBool())
        item = item->parentItem();
    return item;
}

static bool isShortcut(const QKeyEvent &key)
{
    const bool isFunctionKey = key.key() >= Qt::Key_F1 && key.key() <= Qt::Key_F35;
    return isFunctionKey || isCommand(key);
}

// Meant for a text elsewhere, as is what follows.
static bool isLostLetter(const QKeyEvent &key, QQuickItem *focused)
{
    const QChar letter = key.text().isEmpty() ? QChar() : key.text().front();
    return letter.isPrint() && !letter.isSpace() && !isShortcut(key) && !isInText(focused);
}

static int longestPause() // while somebody types on, in milliseconds
{
    return QGuiApplication::styleHints()->mouseDoubleClickInterval();
}

bool LateQuestions::isNew(const QQuickItem *question) const
{
    return question && question != m_question;
}

bool LateQuestions::refuses(const QKeyEvent &key, QQuickItem *focused)
{
    if (isModifier(key.key()))
        return false;
    const Moment now(key.timestamp());
    const bool isTypedOn = m_typesText && now.since(m_latest) <= longestPause();
    m_latest = now;
    QQuickItem *question = questionAround(focused);
    if (question && isLostLetter(key, focused)) {
        m_question = nullptr; // whatever it had before
        return m_typesText = true;
    }
    if (isNew(question) && (isTypedOn || key.type() == QEvent::KeyPress))
        return true; // refused when it was pressed, or held since then
    m_question = question;
    m_typesText = !isShortcut(key) && editsText(key, focused);
    return false;
}

// What an input method has put together tells no time. In a busy window it may seem to come after a pause: so it is no
// reason to take the keys that follow.
bool LateQuestions::refuses(const QInputMethodEvent &text, QQuickItem *focused)
{
    if (!editsText(text))
        return false;
    const Moment now(m_latest.told);
    const bool isTypedOn = m_typesText && now.since(m_latest) <= longestPause();
    QQuickItem *question = questionAround(focused);
    if (isNew(question) && !isTypedOn)
        return false;
    m_latest = now;
    if (isNew(question)) {
        // Or its next word begins with this, which it notes once it has handed it on.
        QMetaObject::invokeMethod(QGuiApplication::inputMethod(), &QInputMethod::reset, Qt::QueuedConnection);
        return true;
    }
    m_question = question;
    m_typesText = true;
    return false;
}

bool LateQuestions::takes(QObject &receiver, QEvent &event)
{
    switch (event.type()) {
    case QEvent::ShortcutOverride: // comes before each press
    case QEvent::KeyPress: {
        if (!receiver.isWindowType())
            return false;
        auto *focused = qobject_cast<QQuickItem *>(static_cast<QWindow &>(receiver).focusObject());
        const bool isRefused = refuses(static_cast<QKeyEvent &>(event), focused);
        if (isRefused)
            event.accept(); // and there is no shortcut
        return isRefused;
    }
    case QEvent::InputMethod:
        return refuses(static_cast<QInputMethodEvent &>(event), qobject_cast<QQuickItem *>(&receiver));
    case QEvent::MouseButtonPress:
    case QEvent::TouchBegin:
        m_typesText = false;
        return false;
    default:
        return false;
    }
}

} // namespace tindrel

#include "ui/keys/held_keys.h"

#include "ui/keys/typing.h"

#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QQuickItem>

namespace tindrel
{

static bool moves(int key)
{
    switch (key) {
    case Qt::Key_Left:
    case Qt::Key_Right:
    case Qt::Key_Up:
    case Qt::Key_Down:
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
    case Qt::Key_Home:
    case Qt::Key_End:
    case Qt::Key_Tab:
    case Qt::Key_Backtab:
    case Qt::Key_Plus: // these enlarge
    case Qt::Key_Equal:
    case Qt::Key_Minus:
        return true;
    default:
        return false;
    }
}

static bool isInWebPage(const QQuickItem *item)
{
    while (item && !item->inherits("QQuickWebEngineView"))
        item = item->parentItem();
    return item;
}

// X and input methods may tell of a repeated key as one that is released and pressed at the same moment. By the times of
// X it is the same even where the press arrives later. Keys from an input method have none of their own.
static bool areAtOnce(const Moment &release, const Moment &press)
{
    constexpr int shortestPause = 20; // of a hand, in milliseconds
    const bool hasOwnTime = press.told != 0 && QGuiApplication::platformName() == "xcb";
    return press.told == release.told && (hasOwnTime || press.since(release) < shortestPause);
}

bool HeldKeys::isRepeated(const QKeyEvent &key)
{
    if (key.isAutoRepeat())
        return true;
    const Moment now(key.timestamp());
    if (key.type() == QEvent::KeyRelease) {
        m_released = key.nativeScanCode();
        m_release = now;
    } else {
        m_goesOn = m_released != 0 && m_released == key.nativeScanCode() && areAtOnce(m_release, now);
    }
    return m_goesOn;
}

// On Wayland Qt itself repeats a key, by a clock that goes on while the window is busy: the first time it may have been
// let go long ago. Where it is held, the next one follows at once.
bool HeldKeys::isLate() const
{
    return m_repetitions == 1 && QGuiApplication::platformName().startsWith("wayland");
}

// Takes back step after step. The shortcut for it has to know that the key is held, as it says how far that goes.
static bool undoes(const QKeyEvent &key, QObject *focused)
{
    return key.isAutoRepeat() && key.matches(QKeySequence::Undo) && !isInText(focused);
}

bool HeldKeys::takes(QObject &receiver, QEvent &event)
{
    if (event.type() == QEvent::InputMethod && editsText(static_cast<QInputMethodEvent &>(event)))
        m_pressedIn = &receiver; // by keys of which nobody else hears
    const bool isShortcut = event.type() == QEvent::ShortcutOverride;
    const bool isKey = event.type() == QEvent::KeyPress || event.type() == QEvent::KeyRelease;
    if ((!isShortcut && !isKey) || !receiver.isWindowType())
        return false;
    const auto &key = static_cast<QKeyEvent &>(event);
    QObject *focused = qGuiApp->focusObject();
    if (!key.isAutoRepeat())
        m_repetitions = 0;
    else if (event.type() == QEvent::KeyRelease)
        ++m_repetitions;
    if (!isRepeated(key)) {
        if (event.type() != QEvent::KeyRelease)
            m_pressedIn = focused;
        return false;
    }
    const bool hasBegunThere = focused == m_pressedIn; // and didn't come by this key
    if (isShortcut && hasBegunThere && undoes(key, focused) && !isLate())
        return false;
    event.accept(); // of a shortcut: no one is looked for, and the key goes on to what has the focus
    if (isShortcut || isLate())
        return true;
    const bool isTyped = editsText(key, focused) || isInWebPage(qobject_cast<QQuickItem *>(focused));
    return !moves(key.key()) && !(isTyped && hasBegunThere);
}

} // namespace tindrel

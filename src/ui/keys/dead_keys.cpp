#include "ui/keys/dead_keys.h"

#include "ui/keys/typing.h"

#include <QGuiApplication>
#include <QInputMethodEvent>
#include <clocale>
#include <private/qguiapplication_p.h>
#include <qpa/qplatforminputcontext.h>
#include <qpa/qplatformintegration.h>
#include <xkbcommon/xkbcommon-compose.h>

namespace tindrel
{

// Where the input method takes part, it puts keys together itself.
static bool isInputMethodMissing()
{
    const QPlatformInputContext *inputMethod = QGuiApplicationPrivate::platformIntegration()->inputContext();
    if (!inputMethod || inputMethod->inputMethodAccepted())
        return false;
    return QInputMethod::queryFocusObject(Qt::ImEnabled, {}).toBool();
}

// As the user's language has it, or ~/.XCompose. Nothing where the system lacks both.
static xkb_compose_state *readSequences()
{
    xkb_context *context = xkb_context_new(XKB_CONTEXT_NO_DEFAULT_INCLUDES);
    xkb_compose_table *table = xkb_compose_table_new_from_locale(context, std::setlocale(LC_CTYPE, nullptr),
                                                                 XKB_COMPOSE_COMPILE_NO_FLAGS);
    xkb_compose_state *keys = table ? xkb_compose_state_new(table, XKB_COMPOSE_STATE_NO_FLAGS) : nullptr;
    xkb_compose_table_unref(table);
    xkb_context_unref(context);
    return keys;
}

void DeadKeys::Release::operator()(xkb_compose_state *keys) const
{
    xkb_compose_state_unref(keys);
}

DeadKeys::DeadKeys()
{
    connect(qGuiApp, &QGuiApplication::focusObjectChanged, this, &DeadKeys::forget);
}

void DeadKeys::forget()
{
    if (m_keys)
        xkb_compose_state_reset(m_keys.get());
}

void DeadKeys::write()
{
    char text[256] = {};
    xkb_compose_state_get_utf8(m_keys.get(), text, sizeof text);
    QInputMethodEvent composed;
    composed.setCommitString(QString::fromUtf8(text));
    QGuiApplication::focusObject()->event(&composed); // its keys have passed all that is before
}

void DeadKeys::writeWaiting()
{
    for (int press = 0; press < 2; ++press) // pressed twice, a dead key is its own accent
        xkb_compose_state_feed(m_keys.get(), m_waiting);
    if (xkb_compose_state_get_status(m_keys.get()) == XKB_COMPOSE_COMPOSED)
        write();
    forget();
}

bool DeadKeys::composes(const QKeyEvent &key)
{
    if (!m_keys)
        m_keys.reset(readSequences());
    if (!m_keys || xkb_compose_state_feed(m_keys.get(), key.nativeVirtualKey()) == XKB_COMPOSE_FEED_IGNORED)
        return false; // Shift may lie between the two
    switch (xkb_compose_state_get_status(m_keys.get())) {
    case XKB_COMPOSE_COMPOSING:
        m_waiting = key.nativeVirtualKey();
        return true;
    case XKB_COMPOSE_COMPOSED:
        write();
        return true;
    case XKB_COMPOSE_CANCELLED:
        if (key.key() == Qt::Key_Backspace)
            return true; // which takes back the dead key alone
        if (key.key() != Qt::Key_Escape)
            writeWaiting(); // ^ and t are ^t, as where the input method takes part
        return false;
    case XKB_COMPOSE_NOTHING:
        return false;
    }
    return false;
}

bool DeadKeys::takes(QObject &receiver, QEvent &event)
{
    if (event.type() == QEvent::MouseButtonPress)
        forget(); // a web page may have several fields
    if (event.type() != QEvent::KeyPress || !receiver.isWindowType())
        return false;
    const auto &key = static_cast<QKeyEvent &>(event);
    if (!isCommand(key) && isInputMethodMissing())
        return composes(key);
    forget();
    return false;
}

} // namespace tindrel

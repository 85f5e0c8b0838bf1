/*
 * Chooses the application's palette from three things: blackMode, the colour scheme that the
 * desktop's portal tells over D-Bus, and the palette found at the start. The constructor applies a
 * palette at once, subscribes to changes and then asks for the present scheme without waiting.
 * Answers and signals pass through schemeOf and follow to apply, which sets the palette.
 */
#include "ui/theme/desktop_appearance.h"

#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QGuiApplication>

namespace tindrel
{

static const QString group = "org.freedesktop.appearance";
static const QString key = "color-scheme";

static QPalette darkPalette()
{
    // The first colour is for buttons, the second for windows. Qt derives the others from them,
    // such as white text on a dark window.
    return QPalette(QColor("#2c2c33"), QColor("#17171b"));
}

static QPalette lightPalette()
{
    return QPalette(QColor("#e6e6ec"), QColor("#f4f4f7"));
}

static bool isDark(const QPalette &palette)
{
    return palette.color(QPalette::Window).lightnessF() < 0.5;
}

DesktopAppearance::DesktopAppearance(QDBusConnection bus) : m_original(QGuiApplication::palette())
{
    apply();
    blackMode.onChange(this, [this] { apply(); });

    const QString service = "org.freedesktop.portal.Desktop";
    const QString path = "/org/freedesktop/portal/desktop";
    const QString settings = "org.freedesktop.portal.Settings";
    // Subscribed before the question is asked, so that no change is missed in between.
    bus.connect(service, path, settings, "SettingChanged", this, SLOT(settingChanged(QDBusMessage)));

    auto question = QDBusMessage::createMethodCall(service, path, settings, "Read");
    question << group << key;
    auto *answer = new QDBusPendingCallWatcher(bus.asyncCall(question), this);
    connect(answer, &QDBusPendingCallWatcher::finished, this, [this, answer] {
        const QDBusPendingReply<QDBusVariant> reply = *answer;
        if (reply.isValid() && !m_hasChanged) // desktops without a portal keep the palette that Qt found
            follow(schemeOf(reply.value().variant()));
        answer->deleteLater();
    });
}

// Many desktops call light "no preference". Before the first change that can be anything, and the palette
// that Qt found is the better guess.
void DesktopAppearance::settingChanged(const QDBusMessage &change)
{
    const QVariantList arguments = change.arguments();
    if (arguments.size() != 3 || arguments[0] != group || arguments[1] != key)
        return;
    m_hasChanged = true;
    follow(schemeOf(arguments[2]) == Dark ? Dark : Light);
}

DesktopAppearance::Scheme DesktopAppearance::schemeOf(QVariant value)
{
    while (value.canConvert<QDBusVariant>()) // some portals wrap it twice
        value = value.value<QDBusVariant>().variant();
    const uint scheme = value.toUInt();
    // A 3 becomes NoPreference, and so does a value that is no number, as toUInt gives 0 for it.
    return scheme <= Light ? Scheme(scheme) : NoPreference;
}

void DesktopAppearance::follow(Scheme scheme)
{
    m_scheme = scheme;
    apply();
}

void DesktopAppearance::apply()
{
    // blackMode wins over a desktop that asks for light. Light replaces only a dark original; a
    // light one stays, with the desktop's own colours.
    if (m_scheme == Dark || blackMode.value())
        QGuiApplication::setPalette(darkPalette());
    else if (m_scheme == Light && isDark(m_original))
        QGuiApplication::setPalette(lightPalette());
    else
        QGuiApplication::setPalette(m_original);
}

} // namespace tindrel

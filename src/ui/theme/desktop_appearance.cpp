#include "ui/theme/desktop_appearance.h"

#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QGuiApplication>

namespace tindrel
{

static const QString group = "org.freedesktop.appearance";
static const QString key = "color-scheme";
static constexpr uint prefersDark = 1;

DesktopAppearance::DesktopAppearance(QDBusConnection bus) : m_original(QGuiApplication::palette())
{
    apply();
    blackMode.onChange(this, [this] { apply(); });

    const QString service = "org.freedesktop.portal.Desktop";
    const QString path = "/org/freedesktop/portal/desktop";
    const QString settings = "org.freedesktop.portal.Settings";
    bus.connect(service, path, settings, "SettingChanged", this, SLOT(settingChanged(QDBusMessage)));

    auto question = QDBusMessage::createMethodCall(service, path, settings, "Read");
    question << group << key;
    auto *answer = new QDBusPendingCallWatcher(bus.asyncCall(question), this);
    connect(answer, &QDBusPendingCallWatcher::finished, this, [this, answer] {
        const QDBusPendingReply<QDBusVariant> reply = *answer;
        if (reply.isValid()) // desktops without a portal keep the palette that Qt found
            follow(reply.value().variant());
        answer->deleteLater();
    });
}

void DesktopAppearance::settingChanged(const QDBusMessage &change)
{
    const QVariantList arguments = change.arguments();
    if (arguments.size() == 3 && arguments[0] == group && arguments[1] == key)
        follow(arguments[2]);
}

void DesktopAppearance::follow(QVariant scheme)
{
    while (scheme.canConvert<QDBusVariant>()) // some portals wrap it twice
        scheme = scheme.value<QDBusVariant>().variant();
    m_prefersDark = scheme.toUInt() == prefersDark;
    apply();
}

void DesktopAppearance::apply()
{
    const QPalette dark(QColor("#2c2c33"), QColor("#17171b"));
    QGuiApplication::setPalette(m_prefersDark || blackMode.value() ? dark : m_original);
}

} // namespace tindrel

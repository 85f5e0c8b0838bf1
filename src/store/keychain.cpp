#include "store/keychain.h"

#include "store/log.h"

#include <QCoroDBusPendingCall>
#include <QCoroSignal>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusMetaType>
#include <QDBusObjectPath>
#include <QDBusVariant>
#include <limits>
#include <qt6keychain/keychain.h>

#undef signals // a name in the headers of GLib
#include <gio/gio.h>

namespace tindrel
{

static constexpr int patience = 10'000; // milliseconds

static QString messageFor(KeychainError::Cause cause)
{
    switch (cause) {
    case KeychainError::Cause::missing:
        return "This desktop has no keychain.";
    case KeychainError::Cause::locked:
        return "The keychain is locked. Unlock it and try again.";
    case KeychainError::Cause::failed:
        return "The keychain did not answer. Please try again.";
    }
    return {};
}

KeychainError::KeychainError(Cause cause) : Error(messageFor(cause)), m_cause(cause) {}

// What keeps the keychain from working, if anything does. A locked one claims that nothing is stored, and
// that what it keeps was removed.
static QCoro::Task<std::optional<KeychainError::Cause>> findObstacle()
{
    QDBusMessage question =
        QDBusMessage::createMethodCall("org.freedesktop.secrets", "/org/freedesktop/secrets/aliases/default",
                                       "org.freedesktop.DBus.Properties", "Get");
    question << "org.freedesktop.Secret.Collection"
             << "Locked";
    const QDBusConnection bus = QDBusConnection::sessionBus();
    const QDBusPendingCall asked = bus.asyncCall(question, patience);
    const QDBusMessage answer = co_await asked;

    const bool locked = answer.type() == QDBusMessage::ReplyMessage &&
                        answer.arguments().value(0).value<QDBusVariant>().variant().toBool();
    if (locked)
        co_return KeychainError::Cause::locked;
    if (!bus.isConnected() || answer.errorName() == "org.freedesktop.DBus.Error.ServiceUnknown")
        co_return KeychainError::Cause::missing;
    co_return std::nullopt;
}

// A locked keychain tells that, too, without a question for its password.
static QCoro::Task<bool> isEmptyAt(Keychain::Place place)
{
    using Attributes = QMap<QString, QString>;
    qDBusRegisterMetaType<Attributes>();
    const Attributes attributes{{"server", place.service}, {"user", place.account}};
    QDBusMessage question =
        QDBusMessage::createMethodCall("org.freedesktop.secrets", "/org/freedesktop/secrets",
                                       "org.freedesktop.Secret.Service", "SearchItems");
    question << QVariant::fromValue(attributes);
    const QDBusPendingCall asked = QDBusConnection::sessionBus().asyncCall(question, patience);
    const QDBusMessage answer = co_await asked;

    const auto isEmpty = [](const QVariant &items) {
        return qdbus_cast<QList<QDBusObjectPath>>(items).isEmpty();
    };
    co_return answer.type() == QDBusMessage::ReplyMessage &&std::ranges::all_of(answer.arguments(), isEmpty);
}

// The same for what lies at one place: a lock keeps nobody from finding that nothing does.
static QCoro::Task<std::optional<KeychainError::Cause>> findObstacle(Keychain::Place place)
{
    const auto obstacle = co_await findObstacle();
    if (obstacle == KeychainError::Cause::locked) {
        const bool isEmpty = co_await isEmptyAt(place);
        if (isEmpty)
            co_return std::nullopt;
    }
    co_return obstacle;
}

// The keychain library shares GLib's connection to the session bus, which ends the process when the bus ends
// unless somebody who holds it says otherwise.
static void outliveTheBus()
{
    static GDBusConnection *held = nullptr;
    if (held)
        return;
    held = g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr);
    if (held)
        g_dbus_connection_set_exit_on_close(held, FALSE);
}

static QDBusPendingCall askWallet(const QString &method, const QVariantList &arguments,
                                  int timeout = patience)
{
    const QString name = "kwalletd" + qEnvironmentVariable("KDE_SESSION_VERSION");
    QDBusMessage question =
        QDBusMessage::createMethodCall("org.kde." + name, "/modules/" + name, "org.kde.KWallet", method);
    question.setArguments(arguments);
    return QDBusConnection::sessionBus().asyncCall(question, timeout);
}

// KDE's wallet asks for its password in the name of whoever opens it. The keychain library would give the place of
// the secret for ours.
static QCoro::Task<> openWallet()
{
    if (qgetenv("XDG_CURRENT_DESKTOP") != "KDE")
        co_return;
    const QDBusPendingCall found = askWallet("networkWallet", {});
    const QDBusMessage wallet = co_await found;
    if (wallet.type() != QDBusMessage::ReplyMessage)
        co_return; // the library finds another keychain
    const QDBusPendingCall looked = askWallet("isOpen", wallet.arguments());
    const QDBusMessage isOpen = co_await looked;
    if (isOpen.arguments().value(0).toBool())
        co_return; // no password is asked for

    const QVariantList request{wallet.arguments().value(0), qlonglong(0), "Tindrel"};
    const QDBusPendingCall asked = askWallet("open", request, std::numeric_limits<int>::max());
    const QDBusMessage handle = co_await asked;
    if (handle.arguments().value(0).toInt() < 0)
        throw KeychainError(KeychainError::Cause::locked); // it would ask once more
}

static QCoro::Task<> run(QKeychain::Job &job, const Keychain::Place &place)
{
    outliveTheBus();
    co_await openWallet();
    job.setAutoDelete(false);
    job.setKey(place.account);
    job.start();
    co_await qCoro(&job, &QKeychain::Job::finished);
    if (job.error() != QKeychain::NoError && job.error() != QKeychain::EntryNotFound)
        qCWarning(lcKeychain) << "Keychain status:" << job.error() << job.errorString();
}

QCoro::Task<std::optional<QString>> Keychain::read(Place place)
{
    QKeychain::ReadPasswordJob job(place.service);
    co_await run(job, place);
    if (job.error() == QKeychain::NoError)
        co_return job.textData();
    const auto obstacle = co_await findObstacle(place);
    if (obstacle || job.error() != QKeychain::EntryNotFound)
        throw KeychainError(obstacle.value_or(KeychainError::Cause::failed));
    co_return std::nullopt;
}

QCoro::Task<> Keychain::write(Place place, QString secret)
{
    QKeychain::WritePasswordJob job(place.service);
    job.setTextData(secret);
    co_await run(job, place);
    if (job.error() == QKeychain::NoError)
        co_return;
    const auto obstacle = co_await findObstacle();
    throw KeychainError(obstacle.value_or(KeychainError::Cause::failed));
}

QCoro::Task<> Keychain::remove(Place place)
{
    QKeychain::DeletePasswordJob job(place.service);
    co_await run(job, place);
    const auto obstacle = co_await findObstacle(place);
    const bool done = job.error() == QKeychain::NoError || job.error() == QKeychain::EntryNotFound;
    if (obstacle || !done)
        throw KeychainError(obstacle.value_or(KeychainError::Cause::failed));
}

} // namespace tindrel

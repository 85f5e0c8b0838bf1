#include "store/keychain.h"

#include "support/outcome.h"
#include "support/secret_service.h"

#include <QDBusConnection>
#include <gtest/gtest.h>

namespace tindrel
{

using tests::outcome;

// Catches KeychainError alone, so that another exception still fails the test. No value means that
// no such error came.
static std::optional<KeychainError::Cause> obstacle(QCoro::Task<> task)
{
    try {
        outcome(std::move(task));
    } catch (const KeychainError &error) {
        return error.cause();
    }
    return std::nullopt;
}

TEST(Keychain, SaysWhenThereIsNone)
{
    tests::usePrivateBus();
    Keychain keychain;
    const Keychain::Place place{"api.example.org", "token"};
    EXPECT_EQ(obstacle(keychain.write(place, "secret")), KeychainError::Cause::missing);
    EXPECT_EQ(obstacle(keychain.remove(place)), KeychainError::Cause::missing);
}

// KDE's, closed, with a user who refuses to open it.
class Wallet : public QObject
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.kde.KWallet")

public:
    // The variables send openWallet() down its KDE path and make up the service name and object
    // path that askWallet() calls. The object is registered before the name, so that whoever finds
    // the service finds the object too.
    Wallet()
    {
        qputenv("XDG_CURRENT_DESKTOP", "KDE");
        qputenv("KDE_SESSION_VERSION", "5");
        m_bus.registerObject("/modules/kwalletd5", this, QDBusConnection::ExportAllSlots);
        m_bus.registerService("org.kde.kwalletd5");
    }
    ~Wallet() override
    {
        m_bus.unregisterService("org.kde.kwalletd5");
        // Otherwise later tests in this process would look for a wallet as well.
        qunsetenv("XDG_CURRENT_DESKTOP");
    }

    QStringList askedBy;

public slots:
    QString networkWallet() { return "kdewallet"; }
    bool isOpen(const QString & /*wallet*/) { return false; }
    // QtDBus picks the slot by its parameter types, so they must match what openWallet() sends: a
    // string, a qlonglong and a string.
    int open(const QString & /*wallet*/, qlonglong /*window*/, const QString &application)
    {
        askedBy.append(application);
        // openWallet() takes a negative handle for a refusal and throws before the library's job
        // starts, which is why the user is asked only once.
        return -1;
    }

private:
    QDBusConnection m_bus = QDBusConnection::sessionBus();
};

TEST(Keychain, AsksForKdesWalletOnceAndByOurName)
{
    tests::usePrivateBus();
    // Comes after the private bus, because its connection is taken on construction.
    const Wallet wallet;
    Keychain keychain;
    EXPECT_EQ(obstacle(keychain.write({"api.example.org", "token"}, "secret")), KeychainError::Cause::locked);
    EXPECT_EQ(wallet.askedBy, QStringList("Tindrel"));
}

TEST(Keychain, KeepsOneSecretForEachPlace)
{
    tests::useKeychain();
    Keychain keychain;
    const Keychain::Place here{"api.example.org", "token"};
    const Keychain::Place there{"api.example.com", "token"};
    EXPECT_EQ(outcome(keychain.read(here)), std::nullopt);
    outcome(keychain.write(here, "first"));
    outcome(keychain.write(here, "second"));
    EXPECT_EQ(outcome(keychain.read(here)), "second");
    EXPECT_EQ(outcome(keychain.read(there)), std::nullopt);
    outcome(keychain.remove(here));
    EXPECT_EQ(outcome(keychain.read(here)), std::nullopt);
    // Removing what is already gone counts as done.
    outcome(keychain.remove(here));
}

TEST(Keychain, SaysWhenItIsLocked)
{
    tests::useKeychain();
    Keychain keychain;
    const Keychain::Place place{"api.example.org", "locked"};
    outcome(keychain.write(place, "secret"));

    tests::lockKeychain();
    EXPECT_THROW(outcome(keychain.read(place)), KeychainError);
    // The cause is looked up even if the library reports success, because a locked keychain claims
    // that the entry was removed.
    EXPECT_EQ(obstacle(keychain.remove(place)), KeychainError::Cause::locked);

    // Nothing is stored here, and a search can tell that despite the lock, so neither call throws.
    const Keychain::Place empty{"api.example.org", "never used"};
    EXPECT_EQ(outcome(keychain.read(empty)), std::nullopt);
    EXPECT_EQ(obstacle(keychain.remove(empty)), std::nullopt);
}

TEST(Keychain, IsGoneWithTheSessionBusAndNothingElseIs)
{
    tests::useKeychain();
    Keychain keychain;
    const Keychain::Place place{"api.example.org", "late"};
    // The outcome doesn't matter. The call makes GLib connect, and the code under test then tells
    // it not to exit with the bus.
    obstacle(keychain.write(place, "early")); // asks for the bus
    tests::endBus();
    QTest::qWait(200); // in which GLib would have ended the process
    // With the connection lost, findObstacle() reports a missing keychain.
    EXPECT_EQ(obstacle(keychain.write(place, "secret")), KeychainError::Cause::missing);
}

} // namespace tindrel

#include "keychain_test.moc"

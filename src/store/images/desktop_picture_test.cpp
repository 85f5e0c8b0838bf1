/*
 * Plays both sides of the portal's conversation on a private bus: one connection asks as the
 * application, the other answers as the desktop. First nobody offers the portal, then a desktop
 * stands in that accepts, cancels or fails.
 */
#include "store/images/desktop_picture.h"

#include "support/outcome.h"
#include "support/secret_service.h"

#include <QDBusArgument>
#include <QDBusMessage>
#include <QDBusObjectPath>
#include <QDBusUnixFileDescriptor>
#include <QDBusVirtualObject>
#include <QFile>
#include <gtest/gtest.h>

namespace tindrel::images
{

namespace
{

// Each name gets a connection of its own, so that the two sides have different addresses on the
// bus.
QDBusConnection connectAs(const QString &name)
{
    return QDBusConnection::connectToBus(qEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS"), name);
}

// Takes a picture as a desktop does, and gives the answer it was made with.
class Desktop : public QDBusVirtualObject
{
public:
    explicit Desktop(uint answer) : m_answer(answer) {}

    QString introspect(const QString &) const override { return {}; }

    bool handleMessage(const QDBusMessage &message, const QDBusConnection &bus) override
    {
        const QVariantList arguments = message.arguments();
        QFile file;
        file.open(arguments[1].value<QDBusUnixFileDescriptor>().fileDescriptor(), QIODevice::ReadOnly);
        picture = QImage::fromData(file.readAll());

        const auto options = qdbus_cast<QVariantMap>(arguments[2]);
        // Has to be the path that DesktopRequest listens on, built from the caller's bus name and
        // the token in its options.
        const QString path =
            QString("/org/freedesktop/portal/desktop/request/%1/%2")
                .arg(message.service().mid(1).replace('.', '_'), options.value("handle_token").toString());
        // The reply goes out before the signal, so the application may get both in quick
        // succession.
        bus.send(message.createReply(QVariant::fromValue(QDBusObjectPath(path))));
        auto response = QDBusMessage::createSignal(path, "org.freedesktop.portal.Request", "Response");
        response << m_answer << QVariantMap();
        return bus.send(response);
    }

    QImage picture;

private:
    uint m_answer;
};

} // namespace

TEST(DesktopPicture, GoesToTheDesktopWhichMayRefuse)
{
    tests::usePrivateBus();
    QImage image(4, 4, QImage::Format_RGB32);
    image.fill(Qt::red);
    {
        const auto application = connectAs("application");
        auto service = connectAs("desktop");
        EXPECT_THROW(tests::outcome(setAsDesktopPicture(image, application)), Error);

        ASSERT_TRUE(service.registerService("org.freedesktop.portal.Desktop"));
        // 0 is a yes, 1 throws Cancelled, which is an Error as well, and 2 stands for the other
        // failures.
        for (const uint answer : {0U, 1U, 2U}) {
            Desktop desktop(answer);
            service.registerVirtualObject("/org/freedesktop/portal/desktop", &desktop);
            if (answer == 0)
                EXPECT_NO_THROW(tests::outcome(setAsDesktopPicture(image, application)));
            else
                EXPECT_THROW(tests::outcome(setAsDesktopPicture(image, application)), Error);
            // Holds for the refusals too, as the picture arrives with the question. PNG loses
            // nothing, so the pixels are equal.
            EXPECT_EQ(desktop.picture, image);
            // The object must be off the bus before it is destroyed at the end of the round.
            service.unregisterObject("/org/freedesktop/portal/desktop");
        }
    }
    // The block above has ended the test's copies of both connections, which would otherwise keep
    // them open.
    QDBusConnection::disconnectFromBus("application");
    QDBusConnection::disconnectFromBus("desktop");
}

} // namespace tindrel::images

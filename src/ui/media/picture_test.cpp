#include "core/paths.h"
#include "service/fresh_service.h"
#include "support/interface.h"
#include "ui/media/picture_provider.h"
#include "ui/media/web_pictures.h"

#include <QBuffer>
#include <QDataStream>
#include <QPainter>
#include <QProcess>
#include <QSignalSpy>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <QUuid>
#include <gtest/gtest.h>

namespace tindrel
{

namespace
{

// Red on the left, blue on the right.
QString writePicture(const QTemporaryDir &folder, const QString &name)
{
    QImage image(1000, 500, QImage::Format_RGB32);
    image.fill(Qt::red);
    QPainter(&image).fillRect(500, 0, 500, 500, Qt::blue);
    const QString path = folder.filePath(name);
    EXPECT_TRUE(image.save(path));
    return path;
}

// As cameras write them: lying pixels, and a note that says to turn them. Upright, red is above.
QString writeTurnedPicture(const QTemporaryDir &folder)
{
    const QByteArray note = QByteArray::fromHex("ffe10022"
                                                "457869660000"
                                                "4d4d002a00000008"
                                                "0001"
                                                "011200030000000100060000"
                                                "00000000");
    QFile file(writePicture(folder, "turned.jpg"));
    EXPECT_TRUE(file.open(QFile::ReadWrite));
    const QByteArray picture = file.readAll().insert(2, note);
    file.seek(0);
    file.write(picture);
    return file.fileName();
}

QSize sizeFor(const QString &path, QSize wanted)
{
    auto provider = std::make_unique<PictureProvider>();
    const std::unique_ptr<QQuickImageResponse> response(provider->requestImageResponse(path, wanted));
    provider.reset(); // waits for what it reads
    const std::unique_ptr<QQuickTextureFactory> texture(response->textureFactory());
    return texture->textureSize();
}

} // namespace

TEST(PictureProvider, GivesJustThePixelsThatCoverTheView)
{
    const QTemporaryDir folder;
    for (const QString name : {"a.heic", "a.jpg", "a.png"}) {
        const QString path = writePicture(folder, name);
        EXPECT_EQ(sizeFor(path, {128, 128}), QSize(256, 128)) << name.toStdString();
        EXPECT_EQ(sizeFor(path, {}), QSize(1000, 500));
        EXPECT_EQ(sizeFor(path, {4000, 4000}), QSize(1000, 500));
    }
}

TEST(PictureProvider, CoversTheViewWithATurnedPicture)
{
    const QTemporaryDir folder;
    EXPECT_EQ(sizeFor(writeTurnedPicture(folder), {256, 128}), QSize(256, 512));
}

TEST(Picture, FillsItsViewAndSaysWhenThereIsNone)
{
    const QTemporaryDir folder;
    const QString path = writePicture(folder, "100% odd #name?.heic");
    tests::QmlView window("Picture { width: 100; height: 100; radius: 20 }");
    window.rootObject()->setProperty("source", QUrl::fromLocalFile(path));
    const auto color = [&](int x, int y) { return window.grabWindow().pixelColor(x, y); };
    EXPECT_TRUE(QTest::qWaitFor([&] { return color(45, 50).red() > 200; }));
    EXPECT_GT(color(55, 50).blue(), 200);
    EXPECT_LT(color(1, 1).saturation(), 20) << "its corners are round";

    enum { error = 3 };
    window.rootObject()->setProperty("source", QUrl::fromLocalFile(path + ".missing"));
    EXPECT_TRUE(QTest::qWaitFor([&] { return window.value("status") == error; }));
}

TEST(Picture, LetsNoServerKnowTheReaderAgain)
{
    const QTemporaryDir folder;
    QFile file(writePicture(folder, "a.png"));
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    const QByteArray png = file.readAll();
    service::FreshSite site;
    QList<QByteArray> cookies;
    site.on("*", [&](const service::Request &request) {
        cookies.append(request.headers.value("cookie"));
        return service::Response{200, png, "image/png", {{"Set-Cookie", "reader=ada"}}};
    });
    tests::QmlView window("Picture { width: 100; height: 100 }");
    for (const QString name : {"one", "two"}) {
        window.rootObject()->setProperty("source", site.address(name));
        EXPECT_TRUE(QTest::qWaitFor([&] { return window.value("status") == 1; }));
    }
    EXPECT_EQ(cookies, (QList<QByteArray>{{}, {}}));
}

TEST(Picture, IsFetchedOnceAndKeptWhileItCanBeRead)
{
    const QTemporaryDir folder;
    QFile file(writePicture(folder, "a.png"));
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    QByteArray answer = "Please sign in to this network";
    int requests = 0;
    service::FreshSite site;
    site.on("a.png", [&](const service::Request &) {
        ++requests;
        return service::Response{200, answer, "image/png"};
    });
    int width = 0; // a new one each time: the toolkit remembers what it has shown
    const auto show = [&] {
        tests::QmlView window("Picture { height: 100 }");
        window.rootObject()->setWidth(width += 64);
        window.rootObject()->setProperty("source", site.address("a.png"));
        EXPECT_TRUE(QTest::qWaitFor([&] { return window.value("status").toInt() % 2 == 1; })); // ready or not
        return window.value("status") == 1;
    };
    EXPECT_FALSE(show());
    answer = file.readAll();
    for (int i = 0; i < 3; ++i)
        EXPECT_TRUE(show());
    EXPECT_EQ(requests, 2);

    QDir(paths::cache() + "/pictures").removeRecursively();
    for (int i = 0; i < 3; ++i)
        EXPECT_TRUE(show());
    EXPECT_EQ(requests, 3);
}

TEST(Picture, StandsUprightAlsoFromTheWeb)
{
    const QTemporaryDir folder;
    const QString path = writeTurnedPicture(folder);
    service::FreshSite site;
    site.on("a.jpg", [&](const service::Request &) { return service::contentOf(path); });
    for (const int radius : {0, 20}) {
        tests::QmlView window("Picture { width: 100; height: 200 }");
        window.rootObject()->setProperty("radius", radius);
        window.rootObject()->setProperty("source", site.address("a.jpg"));
        EXPECT_TRUE(QTest::qWaitFor([&] { return window.grabWindow().pixelColor(50, 90).red() > 200; }));
        EXPECT_GT(window.grabWindow().pixelColor(50, 110).blue(), 200);
    }
}

static const QByteArray begin = QByteArray::fromHex("47494638396101000100800000ff00000000ff");
static const QByteArray forEver = QByteArray::fromHex("21ff0b4e45545343415045322e300301000000");
static const QByteArray redThenBlue = QByteArray::fromHex("21f904040a0000002c0000000001000100000202440100"
                                                          "21f904040a0000002c00000000010001000002024c0100"
                                                          "3b");

static QString addressOf(const QTcpServer &server)
{
    return QString("http://127.0.0.1:%1/").arg(server.serverPort());
}

static const QByteArray pngFollows =
    "HTTP/1.1 200 OK\r\nContent-Type: image/png\r\nConnection: close\r\n\r\n";

// The toolkit fetches eight pictures at a time, and six from one server.
TEST(Picture, WaitsForSlowServersAndNotForSilentOnes)
{
    const QTemporaryDir folder;
    QFile file(writePicture(folder, "a.png"));
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    const QByteArray png = file.readAll();

    QTcpServer silent, slow;
    ASSERT_TRUE(silent.listen(QHostAddress::LocalHost) && slow.listen(QHostAddress::LocalHost));
    QObject::connect(&slow, &QTcpServer::newConnection, &slow, [&] {
        QTcpSocket *socket = slow.nextPendingConnection();
        socket->write(pngFollows);
        constexpr int parts = 5;
        const qsizetype length = png.size() / parts + 1;
        for (int part = 0; part < parts; ++part)
            QTimer::singleShot(200 * part, socket, [=] { socket->write(png.mid(part * length, length)); });
        QTimer::singleShot(200 * parts, socket, &QTcpSocket::disconnectFromHost);
    });
    const auto patience = std::exchange(WebPictures::shared().patience, std::chrono::milliseconds(500));
    tests::QmlView window(
        "Row { property int arrived: 0; property int failed: 0; property string silent; property string "
        "slow\n"
        "Repeater { model: 9; Picture { width: 9; height: 9; source: parent.silent + index } }\n"
        "Repeater { model: 8; Picture { width: 9; height: 9; source: parent.slow + index\n"
        "onStatusChanged: { parent.arrived += status === Image.Ready; parent.failed += status === "
        "Image.Error } } } }",
        {{"silent", addressOf(silent)}, {"slow", addressOf(slow)}});
    EXPECT_TRUE(QTest::qWaitFor([&] { return window.value("arrived") == 8; }));
    EXPECT_EQ(window.value("failed"), 0);
    WebPictures::shared().patience = patience;
}

TEST(Picture, WaitsLessForAServerThatWasSilentUntilItSpeaks)
{
    using namespace std::chrono_literals;
    const QTemporaryDir folder;
    QFile file(writePicture(folder, "a.png"));
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    const QByteArray answer = pngFollows + file.readAll();
    QTcpServer server;
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));

    auto &patience = WebPictures::shared().patience;
    const auto usual = patience;
    tests::QmlView window("Picture { width: 9; height: 9 }");
    const auto endsWithin = [&](std::chrono::milliseconds time) {
        window.rootObject()->setProperty("source",
                                         addressOf(server) + QUuid::createUuid().toString(QUuid::Id128));
        return QTest::qWaitFor([&] { return window.value("status").toInt() % 2 == 1; }, int(time.count()));
    };
    patience = 500ms;
    EXPECT_TRUE(endsWithin(20s));
    patience = 12s;
    EXPECT_TRUE(endsWithin(11s));

    const auto speaking = QObject::connect(&server, &QTcpServer::newConnection, &server, [&] {
        QTcpSocket *socket = server.nextPendingConnection();
        socket->write(answer);
        socket->disconnectFromHost();
    });
    while (server.nextPendingConnection()) {
    }
    patience = usual;
    EXPECT_TRUE(endsWithin(14s));
    EXPECT_EQ(window.value("status"), 1);
    QObject::disconnect(speaking);
    patience = 6s;
    EXPECT_FALSE(endsWithin(3s));
    patience = usual;
}

TEST(Picture, DoesNotFetchForEver)
{
    QTcpServer endless;
    ASSERT_TRUE(endless.listen(QHostAddress::LocalHost));
    const QByteArray noise(1024 * 1024, 'x');
    QByteArray packing;
    qint64 sent = 0;
    QObject::connect(&endless, &QTcpServer::newConnection, &endless, [&] {
        QTcpSocket *socket = endless.nextPendingConnection();
        QObject::connect(socket, &QTcpSocket::bytesWritten, socket, [&, socket](qint64 bytes) {
            sent += bytes;
            if (socket->bytesToWrite() == 0)
                socket->write(noise);
        });
        socket->write("HTTP/1.1 200 OK\r\nContent-Encoding: " + packing + "\r\n\r\n");
    });
    for (const char *how : {"identity", "gzip"}) { // which noise isn't
        packing = how;
        sent = 0;
        tests::QmlView window("Picture { width: 100; height: 100 }");
        window.rootObject()->setProperty("source", addressOf(endless) + how);
        enum { error = 3 };
        EXPECT_TRUE(QTest::qWaitFor([&] { return window.value("status") == error; })) << how;
        EXPECT_LT(sent, 200 * noise.size()) << how;
    }
}

TEST(Picture, PlaysWhatMoves)
{
    service::FreshSite site;
    site.on("a.gif", [](const service::Request &) {
        return service::Response{200, begin + forEver + redThenBlue, "image/gif"};
    });
    for (const int radius : {0, 20}) {
        tests::QmlView window("Picture { width: 100; height: 100 }");
        window.rootObject()->setProperty("radius", radius);
        window.rootObject()->setProperty("source", site.address("a.gif"));
        const auto shows = [&](const QColor &color) {
            return window.grabWindow().pixelColor(50, 50) == color;
        };
        for (const QColor color : {Qt::red, Qt::blue, Qt::red})
            EXPECT_TRUE(QTest::qWaitFor([&] { return shows(color); })) << radius;
    }
}

static QByteArray iconInTwoSizes()
{
    QByteArray icon;
    QDataStream stream(&icon, QIODevice::WriteOnly);
    stream.setByteOrder(QDataStream::LittleEndian);
    stream << quint16(0) << quint16(1) << quint16(2);
    QByteArray pictures;
    for (const int size : {16, 32}) {
        QBuffer png;
        QImage(size, size, QImage::Format_ARGB32).save(&png, "png");
        constexpr int head = 6 + 2 * 16;
        stream << quint8(size) << quint8(size) << quint16(0) << quint16(1) << quint16(32)
               << quint32(png.size()) << quint32(head + pictures.size());
        pictures += png.data();
    }
    return icon + pictures;
}

TEST(MovingPicture, PlaysAsOftenAsItsFileSays)
{
    const QTemporaryDir folder;
    const QByteArray twice = QByteArray(forEver).replace(16, 1, "\1");
    const std::pair<QByteArray, int> files[] = {
        {begin + redThenBlue, 2}, {begin + twice + redThenBlue, 4}, {iconInTwoSizes(), 0}};
    for (const auto &[bytes, frames] : files) {
        QFile file(folder.filePath(QString::number(frames)));
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        file.write(bytes);
        file.close();
        tests::QmlView window("MovingPicture { width: 100; height: 50 }");
        const QSignalSpy seen(window.rootObject(), SIGNAL(imageChanged()));
        window.rootObject()->setProperty("source", QUrl::fromLocalFile(file.fileName()));
        EXPECT_TRUE(QTest::qWaitFor([&] { return seen.size() == frames; }));
        QTest::qWait(300);
        EXPECT_EQ(seen.size(), frames);
    }
}

// However many frames there are, and however large, only the one that is seen takes room.
TEST(MovingPicture, GoesRoundAndRoundAtTheSizeThatIsShown)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("five frames.gif");
    ASSERT_EQ(QProcess::execute("ffmpeg", {"-loglevel", "error", "-f", "lavfi", "-i",
                                           "testsrc=s=1000x500:r=20:d=0.25", file}),
              0);
    tests::QmlView window("MovingPicture { width: 100; height: 50 }");
    const QSignalSpy frames(window.rootObject(), SIGNAL(imageChanged()));
    window.rootObject()->setProperty("source", QUrl::fromLocalFile(file));
    EXPECT_TRUE(QTest::qWaitFor([&] { return frames.size() > 12; }));
    EXPECT_EQ(window.value("implicitWidth"), 100);

    window.hide();
    QTest::qWait(100); // for the one on its way
    const auto seen = frames.size();
    QTest::qWait(200);
    EXPECT_EQ(frames.size(), seen) << "rests while nobody sees it";
}

} // namespace tindrel

#include "cards/sharing.h"

#include "core/files.h"
#include "services/downloads.h"
#include "services/presenter.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QImageReader>
#include <QMimeData>
#include <QTemporaryDir>
#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

struct SharedResults : testing::Test {
    SharedResults()
    {
        QImage image(8, 8, QImage::Format_RGB32);
        image.fill(Qt::red);
        image.save(path("picture.png"));
        writeFile(path("film.mp4"), "a film");
    }

    QString path(const QString &name) { return folder.filePath(name); }
    QUrl url(const QString &name) { return QUrl::fromLocalFile(path(name)); }

    // Saves under a name that somebody types, and gives the name that the file got.
    QString saved(const QString &source, MediaKind kind, const QString &typed)
    {
        const auto answer = [&] { presenter.answerFileRequest({url(typed)}); };
        QObject::connect(&presenter, &Presenter::fileRequested, &presenter, answer, Qt::SingleShotConnection);
        sharing.saveAs(url(source), kind, "A boat");
        if (!QTest::qWaitFor([&] { return presenter.notificationShown(); }))
            return "nothing";
        const NotificationItem told = presenter.notification();
        presenter.dismissNotification();
        return told.headline == "Saved" ? QFileInfo(told.message).fileName() : told.message;
    }

    QTemporaryDir folder;
    JobBoard jobs;
    Downloads downloads{jobs};
    Presenter presenter;
    Sharing sharing{downloads, presenter};
};

} // namespace

TEST_F(SharedResults, AnEndingThatCantBeWrittenBelongsToTheName)
{
    EXPECT_EQ(saved("film.mp4", MediaKind::film, "Trip 1.5"), "Trip 1.5.mp4");
    EXPECT_EQ(saved("film.mp4", MediaKind::film, "film.mov"), "film.mov.mp4");
    EXPECT_EQ(saved("film.mp4", MediaKind::film, "Film.MP4"), "Film.MP4");
    EXPECT_EQ(readFile(path("film.mov.mp4")), "a film");

    EXPECT_EQ(saved("picture.png", MediaKind::picture, "Trip 1.5"), "Trip 1.5.png");
    EXPECT_EQ(saved("picture.png", MediaKind::picture, "trip.JPG"), "trip.JPG");
    EXPECT_EQ(QImageReader(path("trip.JPG")).format(), "jpeg");
}

TEST_F(SharedResults, FileManagersPasteAVideo)
{
    sharing.copyFilm(url("film.mp4"));
    ASSERT_TRUE(QTest::qWaitFor([&] { return presenter.notificationShown(); }));
    const QMimeData *copied = QGuiApplication::clipboard()->mimeData();
    EXPECT_EQ(copied->urls(), QList{url("film.mp4")});
    EXPECT_EQ(copied->data("x-special/gnome-copied-files"), "copy\n" + url("film.mp4").toEncoded());
}

} // namespace tindrel

#include "store/images/file_thumbnail.h"

#include "core/error.h"
#include "core/files.h"

#include <QDir>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(FileThumbnail, ShowsPicturesAndWhatTheDesktopCanDraw)
{
    const QTemporaryDir folder;
    const QString picture = folder.filePath("red.png");
    QImage red(200, 100, QImage::Format_RGB32);
    red.fill(Qt::red);
    red.save(picture);

    const QImage thumbnail = fileThumbnail(picture);
    EXPECT_EQ(thumbnail.size(), QSize(720, 720));
    EXPECT_EQ(thumbnail.pixelColor(360, 360), QColor(Qt::red));
    EXPECT_EQ(thumbnail.pixelColor(360, 170).alpha(), 0) << "not stretched";

    const QString letter = folder.filePath("a letter.txt");
    writeFile(letter, "Dear Ada");
    EXPECT_THROW(fileThumbnail(letter), Error);

    const QString thumbnailers = qEnvironmentVariable("XDG_DATA_HOME") + "/thumbnailers";
    QDir().mkpath(thumbnailers);
    writeFile(thumbnailers + "/letter.thumbnailer", "[Thumbnailer Entry]\nTryExec=cp\nExec=cp " +
                                                        picture.toUtf8() +
                                                        " %o\nMimeType=text/rtf;text/plain;\n");
    EXPECT_EQ(fileThumbnail(letter).pixelColor(360, 360), QColor(Qt::red));
    EXPECT_THROW(fileThumbnail(folder.filePath("missing.png")), Error);
}

} // namespace tindrel

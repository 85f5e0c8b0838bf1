#include "store/images/picture_file.h"

#include "core/error.h"

#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(PictureFile, TakesPhotosThatTheToolkitFindsTooLarge)
{
    const QTemporaryDir folder;
    QImage photo(8000, 6000, QImage::Format_RGB888);
    photo.fill(Qt::darkCyan);
    for (const QString name : {"a.jpg", "a.png"}) {
        const QString path = folder.filePath(name);
        ASSERT_TRUE(photo.save(path));
        EXPECT_EQ(images::readPicture(path).size(), QSize(4000, 3000)) << name.toStdString();
        EXPECT_EQ(images::readPicture(path, {512, 512}).size(), QSize(682, 512));
    }
}

} // namespace tindrel

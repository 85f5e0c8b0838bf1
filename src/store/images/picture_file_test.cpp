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

TEST(PictureFile, SaysWhenAPhotoIsCutOff)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.jpg");
    QImage photo(640, 480, QImage::Format_RGB32);
    for (int y = 0; y < photo.height(); ++y)
        for (int x = 0; x < photo.width(); ++x)
            photo.setPixel(x, y, qRgb(x * y, x ^ y, y));
    const QByteArray whole = images::encoded(photo, "jpeg", 80);
    const auto write = [&](const QByteArray &bytes) {
        QFile file(path);
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        file.write(bytes);
    };
    write(whole + "what some cameras add");
    EXPECT_EQ(images::readPicture(path).size(), photo.size());
    write(whole.chopped(2)); // the end marker, which some leave out
    EXPECT_EQ(images::readPicture(path).size(), photo.size());
    write(whole.left(whole.size() / 3));
    EXPECT_THROW(images::readPicture(path), Error);
}

// Eight pixels a row, the second one packed: dark, a quarter of the light, all of it and four times as much.
TEST(PictureFile, ShowsMeasuredLight)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.hdr");
    const auto write = [&](const QByteArray &rows) {
        QFile file(path);
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        file.write("#?RADIANCE\nFORMAT=32-bit_rle_rgbe\n\n-Y 2 +X 8\n" + rows);
    };
    const QByteArray plain = QByteArray::fromHex("00000000"
                                                 "8080807f"
                                                 "80808081"
                                                 "80808083")
                                 .repeated(2);
    const QByteArray packed = QByteArray::fromHex("02020008"
                                                  "8880"
                                                  "8800"
                                                  "0800000000000000ff"
                                                  "8881");
    write(plain + packed);
    const QImage image = images::readPicture(path);
    ASSERT_EQ(image.size(), QSize(8, 2));
    EXPECT_EQ(image.pixelColor(0, 0), QColor(Qt::black));
    EXPECT_EQ(image.pixelColor(5, 0), QColor(135, 135, 135));
    EXPECT_EQ(image.pixelColor(6, 0), QColor(Qt::white));
    EXPECT_EQ(image.pixelColor(7, 0), QColor(Qt::white));
    EXPECT_EQ(image.pixelColor(3, 1), QColor(255, 0, 0));
    EXPECT_EQ(image.pixelColor(7, 1), QColor(255, 0, 255));
    EXPECT_EQ(images::readPicture(path, {4, 1}).size(), QSize(4, 1));

    write(plain + packed.chopped(1));
    EXPECT_THROW(images::readPicture(path), Error);
}

TEST(PictureFile, TellsWhyItCantBeOpened)
{
    const QTemporaryDir folder;
    try {
        images::readPicture(folder.path());
        FAIL();
    } catch (const Error &error) {
        EXPECT_TRUE(error.message().contains("directory")) << error.message().toStdString();
    }
}

} // namespace tindrel

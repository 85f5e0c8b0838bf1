#include <QBuffer>
#include <QColorSpace>
#include <QImageReader>
#include <QImageWriter>
#include <QPainter>
#include <ctime>
#include <gtest/gtest.h>

namespace tindrel
{

namespace
{

QImage sample()
{
    QImage image(101, 67, QImage::Format_RGB32);
    QPainter painter(&image);
    QLinearGradient sky(0, 0, 0, 67);
    sky.setColorAt(0, QColor(40, 90, 200));
    sky.setColorAt(1, QColor(240, 180, 90));
    painter.fillRect(image.rect(), sky);
    return image;
}

QByteArray heic(const QImage &image, int quality = 68)
{
    QBuffer file;
    file.open(QIODevice::WriteOnly);
    QImageWriter writer(&file, "heic");
    writer.setQuality(quality);
    EXPECT_TRUE(writer.write(image));
    return file.data();
}

int largestDifference(const QImage &a, const QImage &b)
{
    int largest = 0;
    for (int y = 0; y < a.height(); ++y) {
        for (int x = 0; x < a.width(); ++x) {
            const QColor one = a.pixelColor(x, y);
            const QColor other = b.pixelColor(x, y);
            largest =
                std::max({largest, std::abs(one.red() - other.red()), std::abs(one.green() - other.green()),
                          std::abs(one.blue() - other.blue()), std::abs(one.alpha() - other.alpha())});
        }
    }
    return largest;
}

} // namespace

TEST(Heic, ReadsBackAtTheSameSizeAndNearTheSameColors)
{
    const QImage image = sample();
    const QByteArray file = heic(image);
    const QImage read = QImage::fromData(file); // recognised without a name
    ASSERT_EQ(read.size(), image.size());
    EXPECT_LE(largestDifference(read, image), 12);
    EXPECT_LT(heic(image, 20).size(), file.size());
}

TEST(Heic, KeepsTransparency)
{
    QImage image = sample().convertToFormat(QImage::Format_ARGB32);
    image.fill(QColor(200, 60, 60, 90));
    const QImage read = QImage::fromData(heic(image));
    ASSERT_TRUE(read.hasAlphaChannel());
    EXPECT_LE(largestDifference(read, image), 12);
}

TEST(Heic, KeepsTheColorSpace)
{
    QImage image = sample();
    image.setColorSpace(QColorSpace::DisplayP3);
    EXPECT_EQ(QImage::fromData(heic(image)).colorSpace(), QColorSpace(QColorSpace::DisplayP3));
}

TEST(Heic, TellsTheSizeWithoutThePixels)
{
    QByteArray file = heic(sample());
    QBuffer buffer(&file);
    buffer.open(QIODevice::ReadOnly);
    QImageReader reader(&buffer);
    EXPECT_EQ(reader.size(), QSize(101, 67));
    reader.setScaledSize({50, 33});
    EXPECT_EQ(reader.read().size(), QSize(50, 33));
}

// A list of pictures asks for small ones: they must come from the thumbnail, not from all the pixels.
TEST(Heic, SmallSizesComeFromTheThumbnail)
{
    const QImage image = sample().scaled(1600, 1200);
    QByteArray file = heic(image);
    const auto timeFor = [&file](QSize size) {
        QBuffer buffer(&file);
        buffer.open(QIODevice::ReadOnly);
        QImageReader reader(&buffer);
        reader.setScaledSize(size);
        const std::clock_t begun = std::clock(); // the processor's time: others may be busy, too
        EXPECT_EQ(reader.read().size(), size);
        return std::clock() - begun;
    };
    EXPECT_LT(timeFor({240, 180}) * 3, timeFor({400, 300}));
}

TEST(Heic, OpensWhileTheOneBeforeIsPutAway)
{
    QByteArray file = heic(sample());
    QImage before = QImage::fromData(file);
    QBuffer buffer(&file);
    buffer.open(QIODevice::ReadOnly);
    QImageReader reader(&buffer);
    ASSERT_EQ(reader.size(), before.size()); // it is open
    before = {};
    EXPECT_FALSE(reader.read().isNull());
}

TEST(Heic, ACutOffFileIsAnError)
{
    const QByteArray file = heic(sample());
    for (const qsizetype length : {qsizetype(20), file.size() / 2, file.size() - 10}) {
        QByteArray part = file.first(length);
        QBuffer buffer(&part);
        buffer.open(QIODevice::ReadOnly);
        QImageReader reader(&buffer, "heic");
        EXPECT_TRUE(reader.read().isNull()) << length;
    }
}

TEST(Heic, WritesAPictureThatIsAlmostALine)
{
    for (const QSize size : {QSize(1600, 4), QSize(2, 640)}) {
        QImage line(size, QImage::Format_RGB32);
        line.fill(Qt::darkGreen);
        EXPECT_EQ(QImage::fromData(heic(line)).size(), size);
    }
}

} // namespace tindrel

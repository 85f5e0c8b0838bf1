#include "store/images/picture_file.h"

#include "core/error.h"
#include "store/images/radiance.h"
#include "store/images/shape.h"

#include <QBuffer>
#include <QFile>
#include <QImageReader>
#include <QImageWriter>
#include <QPainter>
#include <algorithm>

namespace tindrel::images
{

// Halves are what decoders read without holding the whole picture.
static QSize largestReadable(QSize size)
{
    constexpr qint64 bytesPerPixel = 4;
    // As much as Qt 6.4 holds. Qt 6.8 holds twice that, but not the half of a PNG that is larger still.
    constexpr qint64 limit = 128 * 1024 * 1024;
    while (qint64(size.width()) * size.height() * bytesPerPixel > limit)
        size /= 2;
    return size;
}

static bool hasEndMarker(QFile &jpeg)
{
    const qint64 size = jpeg.size();
    const uchar *const bytes = jpeg.map(0, size);
    constexpr int lead = 0xff, end = 0xd9;
    // Has no length: an escaped byte, or what stands between the parts of a picture.
    const auto standsAlone = [](int marker) { return marker <= 1 || (marker >= 0xd0 && marker <= 0xd8); };
    for (qint64 at = 0; bytes && at + 1 < size;) {
        const int marker = bytes[at + 1];
        if (bytes[at] != lead || marker == lead)
            ++at;
        else if (marker == end)
            return true;
        else if (standsAlone(marker))
            at += 2;
        else
            at += 2 + (at + 3 < size ? bytes[at + 2] << 8 | bytes[at + 3] : 0);
    }
    return bytes == nullptr; // as far as one knows
}

// Whether the file ends before its picture does. The decoder fills the rest with one grey, without a word.
// A whole picture may lack the marker too: some cameras and servers leave it out.
static bool isCutOff(const QImage &photo, QFile &jpeg)
{
    const QPoint last(photo.width() - 1, photo.height() - 1);
    const QPoint corners[] = {last, {0, 0}, {last.x(), 0}, {0, last.y()}}; // the picture may have been turned
    const auto isFilled = [&](QPoint corner) { return photo.pixel(corner) == qRgb(128, 128, 128); };
    return std::ranges::any_of(corners, isFilled) && !hasEndMarker(jpeg);
}

QImage readPicture(const QString &file, QSize needed)
{
    if (isRadiance(file))
        return shrunkToCover(readRadiance(file), needed);
    QFile source(file);
    if (!source.open(QIODevice::ReadOnly))
        throw Error(QString("Could not read %1: %2").arg(file, source.errorString()));
    QImageReader reader(&source);
    reader.setDecideFormatFromContent(true);
    reader.setAutoTransform(true);
    if (const QSize size = reader.size(); size.isValid()) {
        if (reader.transformation() & QImageIOHandler::TransformationRotate90)
            needed.transpose(); // it is scaled first and turned afterwards
        QSize wanted = largestReadable(size);
        if (!needed.isEmpty())
            wanted = wanted.boundedTo(size.scaled(needed, Qt::KeepAspectRatioByExpanding));
        if (wanted.width() < size.width())
            reader.setScaledSize(wanted);
    }
    const bool isJpeg = reader.format() == "jpeg";
    const QImage image = reader.read();
    if (image.isNull())
        throw Error(QString("%1 is not a picture that can be read: %2").arg(file, reader.errorString()));
    if (isJpeg && isCutOff(image, source))
        throw Error(file + " ends in the middle of the picture. Only a part of it was copied or downloaded.");
    return image;
}

QImage onWhite(const QImage &image)
{
    if (!image.hasAlphaChannel())
        return image;
    QImage paper(image.size(), QImage::Format_RGB32);
    paper.fill(Qt::white);
    QPainter(&paper).drawImage(0, 0, image);
    return paper;
}

QByteArray encoded(const QImage &image, const char *format, int quality)
{
    QBuffer bytes;
    QImageWriter writer(&bytes, format);
    writer.setQuality(quality);
    if (!writer.write(image))
        throw Error("The picture could not be encoded: " + writer.errorString());
    return bytes.data();
}

} // namespace tindrel::images

#include "store/images/picture_file.h"

#include "core/error.h"

#include <QBuffer>
#include <QImageReader>
#include <QImageWriter>
#include <QPainter>

namespace tindrel::images
{

QImage readPicture(const QString &file)
{
    QImageReader reader(file);
    reader.setDecideFormatFromContent(true);
    reader.setAutoTransform(true);
    const QImage image = reader.read();
    if (image.isNull())
        throw Error(QString("%1 is not a picture that can be read: %2").arg(file, reader.errorString()));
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

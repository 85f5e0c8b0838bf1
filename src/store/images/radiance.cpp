#include "store/images/radiance.h"

#include "core/error.h"

#include <QFile>
#include <QImageReader>
#include <QRegularExpression>
#include <array>
#include <cmath>
#include <span>

namespace tindrel::images
{

namespace
{

// Three parts of a colour, and the exponent that they share.
using Row = std::array<std::vector<uchar>, 4>;

[[noreturn]] void refuse()
{
    throw Error("This picture is damaged, or of an unknown kind.");
}

uchar next(QIODevice &file)
{
    char byte = 0;
    if (!file.getChar(&byte))
        refuse();
    return uchar(byte);
}

QSize readHead(QIODevice &file)
{
    while (file.readLine().trimmed().size() > 0) {
    }
    static const QRegularExpression lines("^-Y (\\d+) \\+X (\\d+)$"); // others stand on their head
    const auto match = lines.match(file.readLine().trimmed());
    const QSize size(match.captured(2).toInt(), match.captured(1).toInt());
    constexpr qint64 bytesPerPixel = 4;
    const qint64 limit = qint64(QImageReader::allocationLimit()) * 1024 * 1024;
    if (size.isEmpty() || (limit > 0 && qint64(size.width()) * size.height() * bytesPerPixel > limit))
        refuse();
    return size;
}

// Runs of one value, and stretches of different ones.
void unpack(QIODevice &file, std::span<uchar> part)
{
    while (!part.empty()) {
        const uchar count = next(file);
        const bool isRun = count > 128;
        const size_t length = isRun ? count - 128 : count;
        if (length == 0 || length > part.size())
            refuse();
        const uchar value = isRun ? next(file) : 0;
        for (uchar &byte : part.first(length))
            byte = isRun ? value : next(file);
        part = part.subspan(length);
    }
}

void readRow(QIODevice &file, Row &row)
{
    const size_t width = row.front().size();
    const char packed[] = {2, 2, char(width >> 8), char(width)};
    if (width >= 8 && width < 0x8000 && file.peek(4) == QByteArrayView(packed, 4)) {
        file.skip(4);
        for (auto &part : row)
            unpack(file, part);
        return;
    }
    for (size_t x = 0; x < width; ++x) {
        for (auto &part : row)
            part[x] = next(file);
    }
}

int onScreen(uchar part, uchar exponent)
{
    constexpr int middle = 128 + 8; // of the exponents, for parts without a point
    constexpr double gamma = 2.2;
    return int(255 * std::min(1.0, std::pow(std::ldexp(part, exponent - middle), 1 / gamma)));
}

} // namespace

bool isRadiance(const QString &file)
{
    QFile opened(file);
    return opened.open(QFile::ReadOnly) && opened.peek(2) == "#?";
}

QImage readRadiance(const QString &file)
{
    QFile opened(file);
    if (!opened.open(QFile::ReadOnly))
        throw Error(opened.errorString());
    const QSize size = readHead(opened);
    QImage image(size, QImage::Format_RGB32);
    Row row;
    row.fill(std::vector<uchar>(size_t(size.width())));
    for (int y = 0; y < size.height(); ++y) {
        readRow(opened, row);
        auto *pixels = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (size_t x = 0; x < row.front().size(); ++x) {
            const auto part = [&](size_t index) { return onScreen(row[index][x], row[3][x]); };
            pixels[x] = qRgb(part(0), part(1), part(2));
        }
    }
    return image;
}

} // namespace tindrel::images

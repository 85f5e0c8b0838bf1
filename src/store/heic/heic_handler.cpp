/*
 * Reads and writes HEIC pictures for Qt through libheif. For reading, picture() loads the whole
 * device once and keeps the context and the main handle, on which the size, the thumbnails and the
 * pixels depend. If a smaller size is wanted, read() decodes the smallest thumbnail that covers
 * it, or else the main picture, and scales the result. For writing, the image is copied into a
 * libheif one, encoded, given a thumbnail if its shape allows, and sent to the device at the very
 * end.
 */
#include "store/heic/heic_handler.h"

#include <QColorSpace>
#include <QIODevice>
#include <QImage>
#include <QImageReader>
#include <QVariant>
#include <algorithm>
#include <array>
#include <cstring>
#include <libheif/heif.h>
#include <span>

namespace tindrel
{

namespace
{

constexpr int defaultQuality = 68;
constexpr int thumbnailSide = 320;

struct ReleaseImage {
    void operator()(heif_image *image) const { heif_image_release(image); }
};
using HeifImage = std::unique_ptr<heif_image, ReleaseImage>;

struct ReleaseEncoder {
    void operator()(heif_encoder *encoder) const { heif_encoder_release(encoder); }
};
using Encoder = std::unique_ptr<heif_encoder, ReleaseEncoder>;

// Logs the failure, so that callers only have to give up.
bool succeeded(const heif_error &error)
{
    if (error.code != heif_error_Ok)
        qWarning("[Images] HEIC: %s", error.message);
    return error.code == heif_error_Ok;
}

// What both sides hold as lines of interleaved bytes.
struct Pixels {
    QImage::Format format;
    heif_chroma chroma;
    int bytes;
};

// Both formats have to agree in the order and number of bytes, because lines are borrowed or
// copied between the libraries unchanged.
Pixels pixelsFor(bool hasAlpha)
{
    return hasAlpha ? Pixels{QImage::Format_RGBA8888, heif_chroma_interleaved_RGBA, 4}
                    : Pixels{QImage::Format_RGB888, heif_chroma_interleaved_RGB, 3};
}

QColorSpace colorSpaceOf(const heif_image_handle *picture)
{
    QByteArray profile(qsizetype(heif_image_handle_get_raw_color_profile_size(picture)), Qt::Uninitialized);
    // Without a profile the size is 0, and the picture counts as sRGB, as it does when the profile
    // can't be read.
    if (profile.isEmpty() || !succeeded(heif_image_handle_get_raw_color_profile(picture, profile.data())))
        return QColorSpace::SRgb;
    return QColorSpace::fromIccProfile(profile);
}

QSize sizeOf(const heif_image_handle *picture)
{
    return {heif_image_handle_get_width(picture), heif_image_handle_get_height(picture)};
}

// The decoded pixels, which are freed with the image, and the file that they came from, which stays until then: Debian
// 13's libheif counts their memory by its address, and would take them off the next file's that comes to lie there.
struct Decoded {
    std::shared_ptr<heif_context> file;
    HeifImage pixels;
};

// Copies no pixels: the QImage looks at libheif's own plane, and its cleanup function deletes the
// Decoded when the last copy of the image is gone.
QImage decoded(const heif_image_handle *source, const std::shared_ptr<heif_context> &file)
{
    const Pixels pixels = pixelsFor(heif_image_handle_has_alpha_channel(source));
    const QSize size = sizeOf(source);
    heif_image *picture = nullptr;
    if (!succeeded(heif_decode_image(source, &picture, heif_colorspace_RGB, pixels.chroma, nullptr)))
        return {};
    // Takes the picture over before anything else can return, so that it is freed on each path.
    auto result = std::make_unique<Decoded>(file, HeifImage(picture));
    // The QImage below gets its size from the handle. If fewer pixels were decoded, it would read
    // beyond their end.
    if (QSize(heif_image_get_primary_width(picture), heif_image_get_primary_height(picture)) != size)
        return {};
    int stride = 0;
    const uint8_t *plane = heif_image_get_plane_readonly(picture, heif_channel_interleaved, &stride);
    const auto release = [](void *decoded) { delete static_cast<Decoded *>(decoded); };
    return QImage(plane, size.width(), size.height(), stride, pixels.format, release, result.release());
}

// One that is wanted smaller may be larger than the toolkit holds, as long as a camera could have taken it.
bool isReadable(QSize size, bool isWantedSmaller)
{
    constexpr qint64 largestPhoto = 200'000'000;
    constexpr qint64 bytesPerPixel = 4;
    // Counted in 64 bits: 60,000 by 60,000 pixels are 3.6 billion, more than an int holds.
    const qint64 pixels = qint64(size.width()) * size.height();
    const qint64 limit = qint64(QImageReader::allocationLimit()) * 1024 * 1024;
    // With a limit of 256 MiB, 67,108,864 pixels fit. A picture of 12,000 by 9,000 has 108 million
    // and is refused in full size, but may be read to be made smaller. A limit of 0 means that
    // there is none.
    return isWantedSmaller ? pixels <= largestPhoto : limit == 0 || pixels * bytesPerPixel <= limit;
}

HeifImage heifImageOf(const QImage &source)
{
    const Pixels pixels = pixelsFor(source.hasAlphaChannel());
    const QImage image = source.convertToFormat(pixels.format);
    heif_image *created = nullptr;
    if (!succeeded(
            heif_image_create(image.width(), image.height(), heif_colorspace_RGB, pixels.chroma, &created)))
        return {};
    // Owns the image from here on, so that a failure below frees it.
    HeifImage result(created);
    if (!succeeded(heif_image_add_plane(created, heif_channel_interleaved, image.width(), image.height(), 8)))
        return {};
    int stride = 0;
    uint8_t *plane = heif_image_get_plane(created, heif_channel_interleaved, &stride);
    // Goes line by line because the two sides may pad their lines differently: 5 RGB pixels take
    // 15 bytes, but a line of 16 in a QImage.
    for (int y = 0; y < image.height(); ++y)
        std::memcpy(plane + size_t(y) * size_t(stride), image.constScanLine(y),
                    size_t(image.width()) * size_t(pixels.bytes));

    const QByteArray profile = image.colorSpace().iccProfile();
    // sRGB is left out, as colorSpaceOf() assumes it where no profile is found.
    if (!profile.isEmpty() && image.colorSpace() != QColorSpace::SRgb)
        heif_image_set_raw_color_profile(created, "prof", profile.constData(), size_t(profile.size()));
    return result;
}

// Of a picture that is almost a line nothing would be left, which the encoder doesn't survive.
bool takesThumbnail(QSize size)
{
    // 4000 by 3000 becomes 320 by 240 and gets a thumbnail. 4000 by 25 would become 320 by 2 and
    // gets none, nor does 300 by 200, which would have to grow.
    const QSize thumbnail = size.scaled(thumbnailSide, thumbnailSide, Qt::KeepAspectRatio);
    return thumbnail.width() < size.width() && std::min(thumbnail.width(), thumbnail.height()) > 2;
}

// libheif calls this with the device that write() passed along. A short write counts as a failure,
// like the -1 of an error.
heif_error writeTo(heif_context *, const void *data, size_t size, void *device)
{
    const auto written =
        static_cast<QIODevice *>(device)->write(static_cast<const char *>(data), qint64(size));
    if (written == qint64(size))
        return {heif_error_Ok, heif_suberror_Unspecified, "Success"};
    return {heif_error_Encoding_error, heif_suberror_Cannot_write_output_data,
            "the file could not be written"};
}

} // namespace

void HeicHandler::Release::operator()(heif_image_handle *handle) const
{
    heif_image_handle_release(handle);
}

bool HeicHandler::isHeic(QIODevice &device)
{
    // Peeking leaves the position alone, so that picture() can still read the file from its start.
    const QByteArray head = device.peek(32);
    return heif_check_filetype(reinterpret_cast<const uint8_t *>(head.constData()), int(head.size())) ==
           heif_filetype_yes_supported;
}

bool HeicHandler::canRead() const
{
    // The opened picture is asked for first: once picture() has emptied the device, there is
    // nothing left to peek at.
    return m_picture || (device() && isHeic(*device()));
}

heif_image_handle *HeicHandler::picture()
{
    // The context is set even when the file turns out to be damaged, so a second call returns null
    // without reading again.
    if (m_context)
        return m_picture.get();
    // The context reads from these bytes without a copy, so they must stay unchanged while it is
    // in use.
    m_file = device()->readAll();
    m_context.reset(heif_context_alloc(), heif_context_free);
    heif_image_handle *found = nullptr;
    if (succeeded(heif_context_read_from_memory_without_copy(m_context.get(), m_file.constData(),
                                                             size_t(m_file.size()), nullptr)) &&
        succeeded(heif_context_get_primary_image_handle(m_context.get(), &found)))
        m_picture.reset(found);
    return m_picture.get();
}

HeicHandler::Picture HeicHandler::thumbnail()
{
    Picture best;
    std::array<heif_item_id, 8> ids{};
    // Looks at eight thumbnails at most. If none is suitable the result is null, and read() takes
    // the main picture.
    const int count = heif_image_handle_get_list_of_thumbnail_IDs(picture(), ids.data(), int(ids.size()));
    for (const heif_item_id id : std::span(ids).first(size_t(count))) {
        heif_image_handle *found = nullptr;
        if (!succeeded(heif_image_handle_get_thumbnail(picture(), id, &found)))
            continue;
        Picture candidate(found);
        const QSize size = sizeOf(found);
        // The bounded size equals the wanted one only if the thumbnail covers it both ways. For
        // 300 by 200, a thumbnail of 320 by 213 will do; one of 320 by 180 gives 300 by 180 and is
        // passed over.
        if (size.boundedTo(m_scaledSize) == m_scaledSize &&
            (!best || size.width() < sizeOf(best.get()).width()))
            best = std::move(candidate);
    }
    return best;
}

bool HeicHandler::read(QImage *image)
{
    if (!picture())
        return false;
    const Picture small = m_scaledSize.isValid() ? thumbnail() : nullptr;
    heif_image_handle *source = small ? small.get() : picture();
    *image = isReadable(sizeOf(source), m_scaledSize.isValid()) ? decoded(source, m_context) : QImage();
    if (image->isNull())
        return false;
    // The main picture's profile is used for a thumbnail's pixels too.
    image->setColorSpace(colorSpaceOf(picture()));
    if (m_scaledSize.isValid())
        *image = image->scaled(m_scaledSize, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    return true;
}

bool HeicHandler::write(const QImage &image)
{
    const HeifImage source = heifImageOf(image);
    const std::shared_ptr<heif_context> context(heif_context_alloc(), heif_context_free);
    heif_encoder *found = nullptr;
    if (!source ||
        !succeeded(heif_context_get_encoder_for_format(context.get(), heif_compression_HEVC, &found)))
        return false;
    const Encoder encoder(found);
    // A negative quality means that none was set.
    heif_encoder_set_lossy_quality(found, m_quality < 0 ? defaultQuality : std::min(m_quality, 100));
    heif_encoder_set_parameter_string(found, "preset", "medium"); // twice as quick as the default, 6 % larger

    heif_image_handle *written = nullptr;
    if (!succeeded(heif_context_encode_image(context.get(), source.get(), found, nullptr, &written)))
        return false;
    const Picture main(written);
    if (takesThumbnail(image.size())) {
        heif_image_handle *small = nullptr;
        if (!succeeded(heif_context_encode_thumbnail(context.get(), source.get(), written, found, nullptr,
                                                     thumbnailSide, &small)))
            return false;
        // Only the handle is given back; the thumbnail itself stays in the context and is written
        // with it.
        heif_image_handle_release(small);
    }
    heif_writer writer{1, writeTo};
    return succeeded(heif_context_write(context.get(), &writer, device()));
}

bool HeicHandler::supportsOption(ImageOption option) const
{
    // Since ScaledSize is claimed, QImageReader leaves the scaling to read(), which can then start
    // from a thumbnail.
    return option == Quality || option == Size || option == ScaledSize;
}

QVariant HeicHandler::option(ImageOption option) const
{
    if (option == Quality)
        return m_quality;
    // Checks the first bytes before picture() would read a foreign file to its end.
    if (option != Size || !canRead())
        return {};
    // Asking for the size opens the file, which the base class's signature hides.
    const heif_image_handle *source = const_cast<HeicHandler *>(this)->picture();
    return source ? sizeOf(source) : QVariant();
}

void HeicHandler::setOption(ImageOption option, const QVariant &value)
{
    if (option == Quality)
        m_quality = value.toInt();
    else if (option == ScaledSize)
        m_scaledSize = value.toSize();
}

} // namespace tindrel

#pragma once

#include <QImageIOHandler>
#include <QSize>
#include <memory>

struct heif_context;
struct heif_image_handle;

namespace tindrel
{

// Files that it writes carry a small picture beside the full one, so that lists of them open quickly.
class HeicHandler : public QImageIOHandler
{
public:
    static bool isHeic(QIODevice &device);

    bool canRead() const override;
    bool read(QImage *image) override;
    bool write(const QImage &image) override;

    bool supportsOption(ImageOption option) const override;
    QVariant option(ImageOption option) const override;
    void setOption(ImageOption option, const QVariant &value) override;

private:
    struct Release {
        void operator()(heif_image_handle *handle) const;
    };

    using Picture = std::unique_ptr<heif_image_handle, Release>;

    // The main picture of the device's file, opened once; null when it is damaged.
    heif_image_handle *picture();
    // The smallest thumbnail in the file that is large enough for the wanted size.
    Picture thumbnail();

    QByteArray m_file;
    std::shared_ptr<heif_context> m_context; // also of the pictures read from it
    Picture m_picture;
    int m_quality = -1;
    QSize m_scaledSize;
};

} // namespace tindrel

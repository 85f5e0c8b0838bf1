#include "services/diffusion/pictures.h"

namespace tindrel
{

compute::Image toModel(const QImage &image)
{
    const QImage pixels = image.convertToFormat(QImage::Format_RGBA8888);
    compute::Image result{{pixels.width(), pixels.height()}, {}};
    result.pixels.assign(pixels.constBits(), pixels.constBits() + pixels.sizeInBytes());
    return result;
}

QImage fromModel(const compute::Image &image)
{
    const auto [width, height] = image.size;
    return QImage(image.pixels.data(), width, height, width * 4, QImage::Format_RGBA8888)
        .convertToFormat(QImage::Format_RGB32);
}

} // namespace tindrel

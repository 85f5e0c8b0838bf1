#include "services/diffusion/upscaler.h"

#include "core/error.h"
#include "services/diffusion/pictures.h"
#include "services/diffusion/vision_models.h"

#include <QPainter>

namespace tindrel
{

constexpr int tileSize = 512;

constexpr auto modelName = "realesrgan512";

bool Upscaler::isInstalled()
{
    return vision::isInstalled(modelName);
}

QImage Upscaler::upscale(const QImage &image)
{
    const auto fits = [](int side) { return side == tileSize || side == 2 * tileSize; };
    if (!isInstalled() || !fits(image.width()) || !fits(image.height()))
        return image;

    QImage result;
    for (int y = 0; y < image.height(); y += tileSize) {
        for (int x = 0; x < image.width(); x += tileSize) {
            const QImage tile = upscaleTile(image.copy(x, y, tileSize, tileSize));
            const int factor = tile.width() / tileSize;
            if (result.isNull())
                result = QImage(image.size() * factor, QImage::Format_RGB32);
            QPainter(&result).drawImage(x * factor, y * factor, tile);
        }
    }
    return result;
}

QImage Upscaler::upscaleTile(const QImage &tile)
{
    if (!m_model)
        m_model.emplace(vision::modelFolder(modelName).toStdString());
    const compute::NamedTensors outputs =
        m_model->predict({{"input", compute::toTensor(toModel(tile), compute::Planes::rgb, 0, 255)}});
    const auto found = outputs.find("activation_out");
    if (found == outputs.end())
        throw Error("The installed upscaler is of an unknown kind: it gives no \"activation_out\".");
    return fromModel(compute::toImage(found->second, 0, 255));
}

} // namespace tindrel

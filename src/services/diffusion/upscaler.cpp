/*
 * Enlarges a picture by cutting it into tiles of 512 pixels, running the model on one after the
 * other and painting the answers side by side. How much larger the result gets is read from the
 * answers themselves. Where the model or a fitting size is missing, the input goes back unchanged.
 */
#include "services/diffusion/upscaler.h"

#include "core/error.h"
#include "services/diffusion/pictures.h"
#include "services/diffusion/vision_models.h"
#include "services/heavy_models.h"

#include <QPainter>

namespace tindrel
{

constexpr int tileSize = 512;

constexpr auto modelName = "realesrgan512";

bool isUpscalerInstalled()
{
    return vision::isInstalled(modelName);
}

static QImage upscaledTile(const QImage &tile, compute::Model &model)
{
    const compute::NamedTensors outputs =
        model.predict({{"input", compute::toTensor(toModel(tile), compute::Planes::rgb, 0, 255)}});
    const auto found = outputs.find("activation_out");
    if (found == outputs.end())
        throw Error("The installed upscaler is of an unknown kind: it gives no \"activation_out\".");
    return fromModel(compute::toImage(found->second, 0, 255));
}

QImage upscaled(const QImage &image, LoadedModels &models, Job &job)
{
    // Each side is judged by itself, so 1024 x 512 passes as two tiles. A side of 768 would leave
    // half a tile.
    const auto fits = [](int side) { return side == tileSize || side == 2 * tileSize; };
    if (!isUpscalerInstalled() || !fits(image.width()) || !fits(image.height()))
        return image;

    const auto model = models.get<compute::Model>(vision::modelFolder(modelName).toStdString());
    if (!model->isLoaded()) {
        job.setTitle("Initializing Upscaler");
        job.progress("Preparing to Convert to High Resolution");
        model->load();
        job.setTitle("Upscaling");
        job.progress("Converting to High Resolution");
    }
    QImage result;
    for (int y = 0; y < image.height(); y += tileSize) {
        for (int x = 0; x < image.width(); x += tileSize) {
            const QImage tile = upscaledTile(image.copy(x, y, tileSize, tileSize), *model);
            // A tile that comes back 2048 pixels wide gives a factor of 4.
            const int factor = tile.width() / tileSize;
            // The size of the result is known only after the first answer.
            if (result.isNull())
                result = QImage(image.size() * factor, QImage::Format_RGB32);
            QPainter(&result).drawImage(x * factor, y * factor, tile);
        }
    }
    return result;
}

} // namespace tindrel

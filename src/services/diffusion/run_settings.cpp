#include "services/diffusion/run_settings.h"

#include "store/images/shape.h"

#include <QFile>

namespace tindrel
{

void RunSettings::check() const
{
    const auto checkSeed = [](qint64 seed) {
        if (seed < 0 || seed > std::numeric_limits<quint32>::max())
            throw Error("A seed is a whole number from 0 to 4294967295.");
    };
    checkSeed(parameters.seed);
    for (const GenerationPrompt &prompt : parameters.prompts)
        checkSeed(prompt.seed);
    if (parameters.stepCount < 1 || parameters.stepCount > 1000)
        throw Error("A picture takes 1 to 1000 steps.");
}

QImage RunSettings::fittedStartImage() const
{
    return images::resized(startImage, imageSizeOf(model));
}

std::optional<QString> machineModel()
{
    QFile file("/sys/devices/virtual/dmi/id/product_name");
    if (!file.open(QIODevice::ReadOnly))
        return std::nullopt;
    const QString name = QString::fromUtf8(file.readAll()).trimmed();
    return name.isEmpty() ? std::nullopt : std::optional(name);
}

} // namespace tindrel

#include "services/diffusion/run_settings.h"

#include <QFile>

namespace tindrel
{

void checkSeed(qint64 seed)
{
    if (seed < 0 || seed > highestSeed)
        throw Error("A seed is a whole number from 0 to 4294967295.");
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

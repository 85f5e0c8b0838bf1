#pragma once

#include "compute/image.h"

#include <QImage>

namespace tindrel
{

// Pictures on their way to the models and back.
compute::Image toModel(const QImage &image);
QImage fromModel(const compute::Image &image);

} // namespace tindrel

#pragma once

#include "records/generated_image.h"

namespace tindrel::service
{

class Service;

QList<UserGeneratedImage> publishedImages(const Service &service); // newest first

} // namespace tindrel::service

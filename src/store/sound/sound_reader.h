#pragma once

#include <QString>
#include <vector>

namespace tindrel
{

// What a file lets sound, whatever its format, as one channel of samples from -1 to 1. Another speed (0.5 to
// 100) keeps the pitch. Throws an Error when the file holds no sound that can be read.
std::vector<float> readSound(const QString &file, int sampleRate, double speed = 1);

} // namespace tindrel

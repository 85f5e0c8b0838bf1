#pragma once

#include "store/sound/sound_device.h"

#include <QString>
#include <memory>

namespace tindrel
{

// What a file lets sound, whatever its format, as samples from -1 to 1. Another speed (0.5 to 100) keeps the
// pitch. All throw an Error when the file holds no sound that can be read.
class SoundReader
{
public:
    SoundReader(const QString &file, const SoundForm &form, double speed = 1);
    ~SoundReader();

    std::vector<float> next(); // a small piece; nothing after the end
    void seek(double seconds); // the next piece begins exactly there, if need be with silence

private:
    struct Decoder;
    std::unique_ptr<Decoder> m;
};

std::vector<float> readSound(const QString &file, int sampleRate); // all of it, one channel

} // namespace tindrel

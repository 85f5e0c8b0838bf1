#pragma once

#include <functional>
#include <span>
#include <stop_token>
#include <vector>

namespace tindrel
{

// The desktop's loudspeaker and microphone. Its sound server may be missing, hang or restart at any time, which
// an update does: these block, so they run on a thread of their own, but they end at once when they are
// stopped, and then throw Cancelled. They throw an Error when there is no such device, or none any more.

struct SoundForm {
    int sampleRate = 44100;
    int channels = 1; // their samples take turns
};

// Plays what `next` gives until it gives nothing and all was heard. `heard` learns how many seconds were.
void playSound(const SoundForm &form, const std::stop_token &stop,
               const std::function<std::vector<float>()> &next,
               const std::function<void(double seconds)> &heard = {});
void requireSpeaker(); // throws when there is none

// Hands on what the microphone hears: one channel.
void recordSound(int sampleRate, const std::stop_token &stop,
                 const std::function<void(std::span<float>)> &hear);

void waitForDevices(const std::stop_token &stop); // a second, before the next attempt

} // namespace tindrel

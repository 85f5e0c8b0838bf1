#pragma once

#include "records/generated_video.h"
#include "services/diffusion/run_settings.h"
#include "services/diffusion/video_frames.h"
#include "services/heavy_models.h"

#include <functional>

namespace tindrel
{

// Everything that makes one video.
struct VideoRun : RunSettings {
    QList<KeyframeSettings> keyframes;       // one a frame
    std::shared_ptr<const VideoFrames> film; // its first frame is the starting image
    // Every frame starts from the starting image. Otherwise it starts from the film's frame of that time, and
    // after the film's end from the frame before it.
    bool keepInitialImage = true;
    int fps = generation::fps.value();
    bool enableControl = generation::enableControl.value();
    bool rawControlInput = generation::rawControlInput.value();
    bool is360 = false;

    void check() const; // throws an Error that says what can't be
};

// What is to be seen while a video is rendered: its newest frame and, now and then, a film of all so far.
using ShowFrame = std::function<void(const QImage &frame, const QString &film)>;

// Renders the video and puts its files into the library; the record is the caller's to store. Blocks for as
// long as it takes.
GeneratedVideo::Micro render(const VideoRun &run, const QString &modelFolder, LoadedModels &models, Job &job,
                             const ShowFrame &show);

} // namespace tindrel

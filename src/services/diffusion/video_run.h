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
    // Every frame starts from the starting image, if there is one. Otherwise it starts from the film's frame
    // of that time, and after the film's end from the frame before it.
    bool keepInitialImage = true;
    QList<QImage> madeStartImages; // by the run itself, one for each prompt
    int fps = generation::fps.value();
    bool takesOutlines = false; // of what the control image shows

    void check() const; // throws an Error that says what can't be
};

// What is to be told while a video is rendered. Called on other threads.
struct RenderReport {
    std::function<void(const QImage &frame)> showFrame; // the newest one
    std::function<void(const QString &film)> showFilm;  // of all so far, now and then
    std::function<void(const QString &reason)> isNotUpscaled;
};

// Renders the video and puts it into the library folder, with its record. Blocks for as long as it takes.
GeneratedVideo::Micro render(const VideoRun &run, const QString &modelFolder, LoadedModels &models, Job &job,
                             const RenderReport &report);

} // namespace tindrel

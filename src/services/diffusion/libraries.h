#pragma once

#include "records/generated_image.h"
#include "records/generated_video.h"
#include "services/library.h"

namespace tindrel
{

// Where the user's pictures and videos are.
RecordFolder<GeneratedImage> imageFolder();
RecordFolder<GeneratedVideo::Micro> videoFolder();

struct ImageLibrary : Library<GeneratedImage> {
    ImageLibrary();
};
struct VideoLibrary : Library<GeneratedVideo::Micro> {
    VideoLibrary();
};

} // namespace tindrel

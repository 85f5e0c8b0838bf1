/*
 * Gives each media type its MIME text, as a string literal that the caller must not free.
 */
#include "records/media.h"

namespace tindrel
{

const char *mimeTypeOf(MediaType type)
{
    switch (type) {
    case MediaType::image:
        return "image/jpeg";
    case MediaType::pdf:
        return "application/pdf";
    case MediaType::audio:
        return "audio/mpeg";
    case MediaType::video:
        return "video/mp4";
    case MediaType::hls:
        return "application/x-mpegURL";
    case MediaType::data:
        return "application/octet-stream";
    case MediaType::zip:
        return "application/zip";
    case MediaType::m4s:
        return "video/iso.segment";
    case MediaType::heic:
        return "image/heic";
    }
    // Reached only by a value outside the enumerators, such as a cast integer, which then counts
    // as plain data.
    return "application/octet-stream";
}

} // namespace tindrel

#pragma once

#include "core/record.h"

namespace tindrel
{

enum class MediaType { image, pdf, audio, video, hls, data, zip, m4s, heic };
BOOST_DESCRIBE_ENUM(MediaType, image, pdf, audio, video, hls, data, zip, m4s, heic)

const char *mimeTypeOf(MediaType type);
inline constexpr auto mediaTypeEnumName = "qws_media_type_enum"; // the service's name for all of them

namespace Media
{

// A stored file.
struct Global {
    QUuid id;
    QString filename;
    QString mediaURL;
    std::optional<qint64> totalBytes;
    MediaType mediaType = MediaType::data;
    bool operator==(const Global &) const = default;
};
BOOST_DESCRIBE_STRUCT(Global, (), (id, filename, mediaURL, totalBytes, mediaType))

// Answers a registration. Whoever has the address may write the file: it is never logged.
struct Personal {
    std::optional<QString> putUploadRequestURL;
    Global global;
    bool operator==(const Personal &) const = default;
};
BOOST_DESCRIBE_STRUCT(Personal, (), (putUploadRequestURL, global))

// Registers a file before its bytes are sent.
struct UploadData {
    std::optional<QString> bucketID;
    QString filename;
    std::optional<qint64> totalBytes;
    MediaType mediaType = MediaType::data;
    bool operator==(const UploadData &) const = default;
};
BOOST_DESCRIBE_STRUCT(UploadData, (), (bucketID, filename, totalBytes, mediaType))

} // namespace Media
} // namespace tindrel

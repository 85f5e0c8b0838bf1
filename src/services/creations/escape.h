#pragma once

#include "records/generated_video.h"
#include "services/creations/publisher.h"
#include "services/uploads.h"

namespace tindrel
{

// The service's generated videos.
class Escape : public Publisher
{
    Q_OBJECT

public:
    Escape(RequestClient &client, const Session &session, Uploads &uploads);

    // Publishes a video of the library for this account: the video and its previews go up first, then its
    // record. All throw an Error.
    QCoro::Task<GeneratedVideo::Global> publish(GeneratedVideo::Micro video, QString account);
    QCoro::Task<std::optional<GeneratedVideo::Global>> lookUp(feed_changes::Change change);
    QCoro::Task<> remove(GeneratedVideo::Micro video);

private:
    Uploads &m_uploads;
};

} // namespace tindrel

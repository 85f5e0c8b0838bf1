#pragma once

#include "records/generated_image.h"
#include "services/creations/publisher.h"
#include "services/uploads.h"

namespace tindrel
{

// The service's generated pictures.
class Dream : public Publisher
{
    Q_OBJECT

public:
    Dream(RequestClient &client, const Session &session, Uploads &uploads);

    // Publishes a picture of the library for this account: its file goes up first, then its record. All throw
    // an Error.
    QCoro::Task<UserGeneratedImage> uploadGeneratedImage(GeneratedImage image, QString account);
    QCoro::Task<std::optional<UserGeneratedImage>> lookUp(feed_changes::Change change);
    QCoro::Task<> deleteGeneratedImage(GeneratedImage image);

private:
    Uploads &m_uploads;
};

} // namespace tindrel

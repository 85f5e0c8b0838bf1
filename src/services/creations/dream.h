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

    // Publishes a picture of the library: its file goes up first, then its record. Both throw an Error.
    QCoro::Task<UserGeneratedImage> uploadGeneratedImage(GeneratedImage image);
    QCoro::Task<> deleteGeneratedImage(GeneratedImage image);

private:
    Uploads &m_uploads;
};

} // namespace tindrel

#pragma once

#include "records/generated_image.h"
#include "services/uploads.h"

namespace tindrel
{

// The service's generated pictures.
class Dream : public QObject
{
    Q_OBJECT

public:
    Dream(RequestClient &client, Uploads &uploads) : m_client(client), m_uploads(uploads) {}

    // Publishes a picture of the library: its file goes up first, then its record. Both throw an Error.
    QCoro::Task<UserGeneratedImage> uploadGeneratedImage(GeneratedImage image);
    QCoro::Task<> deleteGeneratedImage(GeneratedImage image);

private:
    RequestClient &m_client;
    Uploads &m_uploads;
};

} // namespace tindrel

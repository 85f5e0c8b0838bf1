#include "services/creations/dream.h"

#include "core/id.h"
#include "services/creations/withdrawal.h"
#include "store/images/picture_file.h"

namespace tindrel
{

QCoro::Task<UserGeneratedImage> Dream::uploadGeneratedImage(GeneratedImage image)
{
    constexpr int quality = 42;
    auto encoding = inBackground(
        [file = image.imageFile()] { return images::encoded(images::readPicture(file), "heic", quality); });
    const QByteArray heic = co_await alive(this, std::move(encoding));

    const Upload upload{"Uploading AI Art", MediaType::heic, idText(QUuid::createUuid()), heic};
    const QString address = co_await alive(this, m_uploads.upload(upload));
    image.remoteImageURL.emplace(address);

    const Request request = Request::post("/v1/dream/images").with(image).needsToken();
    co_return co_await alive(this, m_client.request<UserGeneratedImage>(request));
}

QCoro::Task<> Dream::deleteGeneratedImage(GeneratedImage image)
{
    return withdraw(m_client, "/v1/dream/images/{id}", image.remoteID);
}

} // namespace tindrel

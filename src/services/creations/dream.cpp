#include "services/creations/dream.h"

#include "core/id.h"
#include "store/images/picture_file.h"

namespace tindrel
{

Dream::Dream(RequestClient &client, const Session &session, Uploads &uploads)
    : Publisher(client, session, "/v1/dream/images", "/v1/aiart/user/{id}")
    , m_uploads(uploads)
{
}

static bool isSame(const UserGeneratedImage &published, const QUuid &id)
{
    return published.generatedImage.id == id;
}

QCoro::Task<UserGeneratedImage> Dream::uploadGeneratedImage(GeneratedImage image, QString account)
{
    constexpr int quality = 42;
    auto encoding = inBackground(
        [file = image.imageFile()] { return images::encoded(images::readPicture(file), "heic", quality); });
    const QByteArray heic = co_await alive(this, std::move(encoding));

    requireAuthor(account);
    const Upload upload{"Uploading AI Art", MediaType::heic, idText(QUuid::createUuid()), heic};
    const QString address = co_await alive(this, m_uploads.upload(upload));
    image.remoteImageURL.emplace(address);

    co_return co_await alive(this, add<UserGeneratedImage>(image, image.id, account));
}

QCoro::Task<std::optional<UserGeneratedImage>> Dream::lookUp(feed_changes::Change change)
{
    return find<UserGeneratedImage>(change, isSame);
}

QCoro::Task<> Dream::deleteGeneratedImage(GeneratedImage image)
{
    return withdraw(image.id, image.remoteID);
}

} // namespace tindrel

/*
 * Moves generated pictures between the library on this machine and their feed. add() files a
 * picture into the library; publish() enlarges it where that is possible, encodes it as HEIC,
 * uploads the result and sends the record with the address it got. The publication it returns
 * reaches the library only through setPublication(), which publish() leaves to its caller.
 * Reading, encoding and writing go through inBackground(), and enlarge() looks its record up again
 * after such waits.
 */
#include "services/creations/dream.h"

#include "core/files.h"
#include "core/id.h"
#include "services/diffusion/diffusion_engine.h"
#include "services/diffusion/image_run.h"
#include "store/heic/heic_handler.h"
#include "store/images/picture_file.h"

namespace tindrel
{

// Into the library. HEIC stays as it is: to encode it again takes seconds, and some of its quality.
static void store(const GeneratedImage &image, const QString &file)
{
    imageFolder().save(image, [&] {
        QFile source(file);
        // The kind is told by the contents, not by the file's name. A file that does not open
        // takes the other branch, where readPicture() has to deal with it.
        if (source.open(QIODevice::ReadOnly) && HeicHandler::isHeic(source))
            writeFile(image.imageFile(), readFile(file));
        else
            writePicture(image, images::readPicture(file));
    });
}

Dream::Dream(DiffusionEngine &engine, RequestClient &client, const Session &session, Uploads &uploads)
    : Gallery(*engine.images(), client, session, "/v1/dream/images", "/v1/aiart/user/{id}")
    , m_engine(engine)
    , m_uploads(uploads)
{
}

QCoro::Task<> Dream::add(Creation creation, QString file)
{
    const auto image = creation.record.value<GeneratedImage>();
    auto storing = inBackground([image, file] { store(image, file); });
    co_await alive(this, std::move(storing));
    m_engine.images()->showSaved(image);
}

void Dream::setPublication(const QUuid &id, const std::optional<Publication> &publication)
{
    GeneratedImage image = m_engine.images()->get(id);
    // Both fields are cleared first: without a publication the picture is left as unpublished, and
    // with one nothing of an earlier publication stays.
    image.remoteID.reset();
    image.remoteImageURL.reset();
    if (publication) {
        image.remoteID.emplace(publication->remoteID);
        image.remoteImageURL.emplace(publication->address);
    }
    m_engine.images()->replace(m_engine.images()->rowOf(id), image);
    m_engine.images()->save(image);
}

QCoro::Task<Publication> Dream::publish(QUuid id, QString account)
{
    if (canEnlarge(id))
        co_await alive(this, enlarge(id));
    // Read only after enlarge(), which changes the stored record: a copy from before would go up
    // with the old value of upscaled.
    const GeneratedImage image = m_engine.images()->get(id);
    co_return co_await alive(this, uploadGeneratedImage(image, account));
}

QCoro::Task<Publication> Dream::uploadGeneratedImage(GeneratedImage image, QString account)
{
    constexpr int quality = 42;
    auto encoding = inBackground(
        [file = image.imageFile()] { return images::encoded(images::readPicture(file), "heic", quality); });
    const QByteArray heic = co_await alive(this, std::move(encoding));

    // Somebody else may have signed in during the encoding. This throws before anything is
    // uploaded, and send() asks again after the upload.
    requireAuthor(account);
    const Upload upload{"Uploading AI Art", MediaType::heic, idText(QUuid::createUuid()), heic};
    const QString address = co_await alive(this, m_uploads.upload(upload));
    image.remoteImageURL.emplace(address);

    co_return co_await alive(this, send<UserGeneratedImage>(image, image.id, account));
}

QCoro::Task<std::optional<Publication>> Dream::lookUp(QUuid id, QString account)
{
    return lookUpAs<UserGeneratedImage>(id, account);
}

bool Dream::canEnlarge(const QUuid &id) const
{
    const GeneratedImage *image = m_engine.images()->find(id);
    return image && image->upscaled == false && m_engine.canUpscale();
}

QCoro::Task<QImage> Dream::enlarge(QUuid id)
{
    const GeneratedImage image = m_engine.images()->get(id);
    auto reading = inBackground([file = image.imageFile()] { return images::readPicture(file); });
    const QImage picture = co_await alive(this, std::move(reading));
    const QList<QImage> one{picture};
    const QList<QImage> larger = co_await alive(this, m_engine.upscale(one));
    // If the upscaler returns an empty list, the picture stands as it was read.
    const QImage result = larger.value(0, picture);
    auto writing = inBackground([image, result] { writePicture(image, result); });
    co_await alive(this, std::move(writing));
    // The waits above give the record time to change or to leave the library. Starting from the
    // stored one keeps other changes, and one that is gone is not saved again.
    if (const GeneratedImage *stored = m_engine.images()->find(id)) {
        GeneratedImage changed = *stored;
        changed.upscaled = true;
        m_engine.images()->save(changed);
    }
    co_return result;
}

} // namespace tindrel

/*
 * Brings pictures and videos, published or not, into one common form for reading. The constructors
 * for the two plain records do the work: they set what differs, then call readFacts for the fields
 * that both share. Those for published records delegate to them and add the author, and the
 * QVariant one picks among the four.
 */
#include "records/creation.h"

namespace tindrel
{

template <typename Record>
void Creation::readFacts(const Record &record)
{
    // Keeps the plain record, without its author: a Creation made again from this member has no
    // author, even if the first came from a feed.
    this->record = QVariant::fromValue(record);
    stepCount = record.stepCount;
    seed = record.seed;
    disableSafety = record.disableSafety;
    createdDate = record.createdDate;
    scheduler = record.scheduler;
    guidanceScale = record.guidanceScale;
    deviceModel = record.deviceModel;
    generationTimeSeconds = record.generationTimeSeconds;
    hidePrompt = record.hidePrompt;
    is360 = record.is360.value_or(false);
}

// thumbnailFile copies the member file, which works because file is declared before it in the
// class.
Creation::Creation(const GeneratedImage &record)
    : kind(image)
    , id(record.id)
    , file(record.imageFile())
    , thumbnailFile(file)
    , texts{{record.prompt, record.negativePrompt}}
{
    const QString address = record.remoteImageURL.value_or(QString());
    // The remote id alone decides whether a creation counts as published; the address may still be
    // empty.
    if (record.remoteID)
        publication = {*record.remoteID, address, address, {}};
    readFacts(record);
}

// The id falls back to the remote one and then to a null id. The files don't follow: they depend
// on the record's own id and stay empty without it.
Creation::Creation(const GeneratedVideo::Micro &record)
    : kind(video)
    , id(record.id.value_or(record.remoteID.value_or(QUuid())))
    , file(record.videoFile().value_or(QString()))
    , thumbnailFile(record.thumbnailFile().value_or(QString()))
    , texts(record.prompts)
    , durationSeconds(record.durationSeconds)
{
    if (record.remoteID)
        publication = {*record.remoteID, record.hlsURL.value_or(QString()), record.thumbnailURL,
                       record.initThumbnailURL};
    readFacts(record);
}

Creation::Creation(const UserGeneratedImage &published) : Creation(published.generatedImage)
{
    author = published.user;
}

Creation::Creation(const GeneratedVideo::Global &published) : Creation(published.generatedVideo)
{
    author = published.user;
}

Creation::Creation(const QVariant &record)
{
    // Published types are asked for first, so that their author is taken along. What matches none
    // of the three is read as a GeneratedImage.
    if (record.canConvert<UserGeneratedImage>())
        *this = record.value<UserGeneratedImage>();
    else if (record.canConvert<GeneratedVideo::Global>())
        *this = record.value<GeneratedVideo::Global>();
    else if (record.canConvert<GeneratedVideo::Micro>())
        *this = record.value<GeneratedVideo::Micro>();
    else
        *this = record.value<GeneratedImage>();
}

} // namespace tindrel

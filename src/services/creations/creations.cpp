#include "services/creations/creations.h"

#include "services/diffusion/image_run.h"
#include "services/presenter.h"
#include "store/images/picture_file.h"

#include <QCoroTimer>
#include <QElapsedTimer>

namespace tindrel
{
namespace
{

// The fields that say where a record is on the feed.
void copyPublication(const GeneratedImage &from, GeneratedImage &to)
{
    to.remoteImageURL = from.remoteImageURL;
    to.remoteID = from.remoteID;
}

void copyPublication(const GeneratedVideo::Micro &from, GeneratedVideo::Micro &to)
{
    to.hlsURL = from.hlsURL;
    to.thumbnailURL = from.thumbnailURL;
    to.initThumbnailURL = from.initThumbnailURL;
    to.remoteID = from.remoteID;
}

void clearPublication(GeneratedImage &image)
{
    image.remoteImageURL.reset();
    image.remoteID.reset();
}

void clearPublication(GeneratedVideo::Micro &video)
{
    video.hlsURL.reset();
    video.remoteID.reset();
}

QString nounOf(const GeneratedImage &)
{
    return "image";
}

QString nounOf(const GeneratedVideo::Micro &)
{
    return "video";
}

NotificationItem deletionOf(const GeneratedImage &)
{
    return {.notificationType = NotificationItem::success,
            .headline = "Image was deleted.",
            .iconImage = "trash"};
}

NotificationItem deletionOf(const GeneratedVideo::Micro &)
{
    return {.notificationType = NotificationItem::success,
            .headline = "Success",
            .message = "Video was deleted.",
            .iconImage = "trash"};
}

QUuid idOf(const GeneratedImage &image)
{
    return image.id;
}

QUuid idOf(const GeneratedVideo::Micro &video)
{
    return video.id.value_or(video.remoteID.value_or(QUuid()));
}

QCoro::Task<QImage> read(const GeneratedImage &image)
{
    return inBackground([file = image.imageFile()] { return images::readPicture(file); });
}

} // namespace

Creations::Creations(RequestClient &client, const Session &session, Uploads &uploads, DiffusionEngine &engine,
                     Presenter &presenter, QObject *parent)
    : QObject(parent)
    , m_dream(client, session, uploads)
    , m_escape(client, session, uploads)
    , m_session(session)
    , m_engine(engine)
    , m_presenter(presenter)
{
    m_nextLook.setSingleShot(true);
    m_nextLook.setInterval(std::chrono::seconds(30));
    connect(&m_nextLook, &QTimer::timeout, this, &Creations::settleAll);
    connect(&session, &Session::began, this, &Creations::settleAll);
    connect(engine.images(), &LibraryModel::loadedChanged, this, &Creations::settleAll);
    connect(engine.videos(), &LibraryModel::loadedChanged, this, &Creations::settleAll);
}

void Creations::run(const QUuid &id, const QString &failure, const Flow &flow)
{
    if (m_running.contains(id))
        return;
    m_running.insert(id);
    emit changed();
    launch(follow(id, failure, flow), "work on a creation");
}

QCoro::Task<> Creations::follow(QUuid id, QString failure, Flow flow)
{
    const QString error = co_await alive(this, problemOf(flow()));
    m_running.remove(id);
    emit changed();
    if (feed_changes::find(id))
        m_nextLook.start();
    if (!error.isEmpty() && !failure.isEmpty())
        m_presenter.showNotification({NotificationItem::error, failure, error});
}

void Creations::settleAll()
{
    if (m_session.state() != Session::SignedIn || !m_engine.images()->loaded() ||
        !m_engine.videos()->loaded())
        return;
    for (const feed_changes::Change &change : feed_changes::all()) {
        if (const GeneratedImage *image = m_engine.images()->find(change.id))
            settleQuietly(*image);
        else if (const GeneratedVideo::Micro *video = m_engine.videos()->find(change.id))
            settleQuietly(*video);
        else if (!m_running.contains(change.id))
            feed_changes::end(change.id); // nobody has it any more
    }
}

template <typename Record>
void Creations::settleQuietly(const Record &record)
{
    run(idOf(record), {}, [this, record] { return settle<Record>(record); });
}

template <typename Record>
QCoro::Task<> Creations::settle(Record record, bool mayStillArrive)
{
    std::chrono::seconds pause(1);
    while (const auto change = feed_changes::find(idOf(record))) {
        const bool isOver = !mayStillArrive || !change->mayStillArrive();
        try {
            const std::optional<Record> published = co_await alive(this, lookUp(record, *change));
            const Record known = newest(record);
            if (!published && known.remoteID && change->account == m_session.userId())
                co_await alive(this, takeBack(known)); // refused when it is on the feed of somebody else
            const bool hasArrived = published.has_value() != known.remoteID.has_value();
            if (hasArrived || isOver) {
                keep(record, published);
                co_return;
            }
        } catch (const RequestError &) {
            if (isOver)
                throw;
        }
        co_await alive(this, QCoro::sleepFor(pause));
        pause *= 2;
    }
}

// What is on the feed now, into the library. On a full disk it is shown at least, and the next run looks it
// up again.
template <typename Record>
void Creations::keep(const Record &record, const std::optional<Record> &published)
{
    auto &library = libraryOf(record);
    const int row = library.rowOf(idOf(record));
    if (row < 0 && !library.loaded())
        return; // looked up again once it is
    if (row >= 0) {
        Record changed = library.items().at(row);
        if (published)
            copyPublication(*published, changed);
        else
            clearPublication(changed);
        try {
            library.save(changed);
        } catch (const Error &error) {
            qCWarning(lcRecords).noquote() << error.message();
            library.replace(row, changed);
            return;
        }
    }
    feed_changes::end(idOf(record));
}

template <typename Record>
Record Creations::newest(const Record &record)
{
    const Record *stored = libraryOf(record).find(idOf(record));
    return stored ? *stored : record;
}

template <typename Record>
QCoro::Task<Record> Creations::upToDate(Record record)
{
    if (!newest(record).remoteID)
        co_await alive(this, settle(record));
    co_return newest(record);
}

template <typename Record>
void Creations::publish(const Record &record)
{
    run(idOf(record), "Could not publish " + nounOf(record),
        [this, record] { return publishRecord<Record>(record); });
}

template <typename Record>
QCoro::Task<> Creations::publishRecord(Record record)
{
    const QString account = m_session.userId();
    record = co_await alive(this, upToDate(record));
    std::optional<RequestError> problem;
    if (!record.remoteID) {
        try {
            const std::optional<Record> sent = co_await alive(this, send(record, account));
            keep(record, sent);
        } catch (const RequestError &error) {
            problem = error;
        }
    }
    if (problem) {
        co_await alive(this, settle(record, problem->isOutcomeUnknown()));
        if (!newest(record).remoteID)
            throw *problem;
    }
    emit publicationsChanged();
}

QCoro::Task<GeneratedImage> Creations::send(GeneratedImage image, QString account)
{
    if (canEnlarge(image)) {
        co_await alive(this, enlarge(image));
        image = newest(image);
    }
    const UserGeneratedImage sent = co_await alive(this, m_dream.uploadGeneratedImage(image, account));
    co_return sent.generatedImage;
}

QCoro::Task<GeneratedVideo::Micro> Creations::send(GeneratedVideo::Micro video, QString account)
{
    const GeneratedVideo::Global sent = co_await alive(this, m_escape.publish(video, account));
    co_return sent.generatedVideo;
}

QCoro::Task<std::optional<GeneratedImage>> Creations::lookUp(GeneratedImage, feed_changes::Change change)
{
    const std::optional<UserGeneratedImage> found = co_await alive(this, m_dream.lookUp(change));
    if (found)
        co_return found->generatedImage;
    co_return std::nullopt;
}

QCoro::Task<std::optional<GeneratedVideo::Micro>> Creations::lookUp(GeneratedVideo::Micro,
                                                                    feed_changes::Change change)
{
    const std::optional<GeneratedVideo::Global> found = co_await alive(this, m_escape.lookUp(change));
    if (found)
        co_return found->generatedVideo;
    co_return std::nullopt;
}

template <typename Record>
void Creations::withdraw(const Record &record)
{
    run(idOf(record), "Could not remove " + nounOf(record) + " from the public feed",
        [this, record] { return withdrawRecord<Record>(record); });
}

template <typename Record>
QCoro::Task<> Creations::withdrawRecord(Record record)
{
    co_await alive(this, takeOffFeed<Record>(record));
    m_presenter.showNotification({NotificationItem::success, "Removed from the public feed"});
    emit publicationsChanged();
}

template <typename Record>
QCoro::Task<> Creations::takeOffFeed(Record record)
{
    co_await alive(this, takeBack(record));
    m_withdrawn.insert(*record.remoteID);
    keep<Record>(record, std::nullopt);
}

template <typename Record>
void Creations::remove(const Record &record)
{
    run(idOf(record), "Could not delete " + nounOf(record),
        [this, record] { return removeRecord<Record>(record); });
}

template <typename Record>
QCoro::Task<> Creations::removeRecord(Record record)
{
    record = co_await alive(this, upToDate(record));
    if (record.remoteID)
        co_await alive(this, withdrawRecord<Record>(record));
    removeFiles(record);
    m_presenter.showNotification(deletionOf(record));
}

template <typename Record>
void Creations::removeFiles(const Record &record)
{
    try {
        libraryOf(record).remove(idOf(record));
    } catch (const Error &error) {
        qCWarning(lcRecords).noquote() << error.message();
        throw Error("Please try again.");
    }
}

template <typename Record>
QCoro::Task<> Creations::removeQuietly(Record record)
{
    record = co_await alive(this, upToDate(record));
    if (record.remoteID)
        co_await alive(this, takeOffFeed<Record>(record));
    removeFiles(record);
}

template <typename Record>
void Creations::remove(const QList<Record> &records)
{
    if (records.size() == 1)
        remove(records.first());
    else if (!records.isEmpty())
        launch(removeRecords(records), "deletion of creations");
}

template <typename Record>
QCoro::Task<> Creations::removeRecords(QList<Record> records)
{
    const QString all = QString("%1 %2s").arg(records.size()).arg(nounOf(records.first()));
    const ToastItem question{.headline = "Delete " + all + "?",
                             .message = "What is published goes from the public feed as well.",
                             .iconImage = "trash"};
    const bool agreed = co_await alive(this, m_presenter.confirm(question));
    if (!agreed)
        co_return;

    const auto isFree = [this](const Record &record) { return !isWorkingOn(record); };
    const auto end = std::stable_partition(records.begin(), records.end(), isFree);
    for (auto record = records.begin(); record != end; ++record)
        m_running.insert(idOf(*record));
    emit changed();

    const qsizetype withdrawn = m_withdrawn.size();
    QString reason = "Please try again.";
    QElapsedTimer busy;
    busy.start();
    for (auto record = end; record != records.begin();) { // from behind: what is in view moves only once
        --record;
        const QString error = co_await alive(this, problemOf(removeQuietly<Record>(*record)));
        if (!error.isEmpty())
            reason = error;
        m_running.remove(idOf(*record));
        if (busy.hasExpired(8)) { // there may be thousands, and the window moves on
            co_await alive(this, QCoro::sleepFor(std::chrono::milliseconds(0)));
            busy.restart();
        }
    }
    emit changed();
    m_nextLook.start();
    if (m_withdrawn.size() != withdrawn)
        emit publicationsChanged();
    const auto left = std::ranges::count_if(
        records, [this](const Record &record) { return libraryOf(record).find(idOf(record)) != nullptr; });
    if (left == 0)
        m_presenter.showNotification({.notificationType = NotificationItem::success,
                                      .headline = all + " were deleted.",
                                      .iconImage = "trash"});
    else
        m_presenter.showNotification({.notificationType = NotificationItem::error,
                                      .headline = QString("%1 of %2 could not be deleted").arg(left).arg(all),
                                      .message = reason,
                                      .iconImage = "trash.slash"});
}

bool Creations::canEnlarge(const GeneratedImage &image) const
{
    return image.upscaled == false && m_engine.canUpscale();
}

QCoro::Task<QImage> Creations::enlarge(GeneratedImage image)
{
    const QImage picture = co_await alive(this, read(image));
    const QList<QImage> one{picture};
    const QList<QImage> larger = co_await alive(this, m_engine.upscale(one));
    const QImage result = larger.value(0, picture);
    auto writing = inBackground([image, result] { writePicture(image, result); });
    co_await alive(this, std::move(writing));
    if (const GeneratedImage *stored = m_engine.images()->find(image.id)) {
        GeneratedImage changed = *stored;
        changed.upscaled = true;
        m_engine.images()->save(changed);
    }
    co_return result;
}

void Creations::showFullSize(const GeneratedImage &image)
{
    m_presenter.run("Could not open image", show(image));
}

QCoro::Task<> Creations::show(GeneratedImage image)
{
    const QImage picture = co_await alive(this, read(image));
    m_presenter.showPicture(picture);
    if (canEnlarge(image))
        run(image.id, {}, [this, image, picture] { return replaceShown(image, picture); });
}

// The job board tells what goes wrong here; the smaller picture is still a picture.
QCoro::Task<> Creations::replaceShown(GeneratedImage image, QImage shown)
{
    const QImage larger = co_await alive(this, enlarge(image));
    if (m_presenter.overlayShown() && m_presenter.overlay().image == shown)
        m_presenter.showPicture(larger);
}

template <typename Record>
bool Creations::isWorkingOn(const Record &record) const
{
    return m_running.contains(idOf(record));
}

template bool Creations::isWorkingOn(const GeneratedImage &) const;
template bool Creations::isWorkingOn(const GeneratedVideo::Micro &) const;
template void Creations::publish(const GeneratedImage &);
template void Creations::publish(const GeneratedVideo::Micro &);
template void Creations::withdraw(const GeneratedImage &);
template void Creations::withdraw(const GeneratedVideo::Micro &);
template void Creations::remove(const GeneratedImage &);
template void Creations::remove(const GeneratedVideo::Micro &);
template void Creations::remove(const QList<GeneratedImage> &);
template void Creations::remove(const QList<GeneratedVideo::Micro> &);

} // namespace tindrel

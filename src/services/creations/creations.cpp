#include "services/creations/creations.h"

#include "services/diffusion/diffusion_engine.h"
#include "services/presenter.h"
#include "store/images/picture_file.h"

#include <QCoroTimer>
#include <QElapsedTimer>

namespace tindrel
{
namespace
{

QString nounOf(const Creation &creation)
{
    return creation.kind == Creation::video ? "video" : "image";
}

NotificationItem deletionOf(const Creation &creation)
{
    NotificationItem done{.notificationType = NotificationItem::success, .iconImage = "trash"};
    if (creation.kind == Creation::video) {
        done.headline = "Success";
        done.message = "Video was deleted.";
    } else {
        done.headline = "Image was deleted.";
    }
    return done;
}

} // namespace

Creations::Creations(RequestClient &client, const Session &session, Uploads &uploads, DiffusionEngine &engine,
                     Presenter &presenter, QObject *parent)
    : QObject(parent)
    , m_dream(engine, client, session, uploads)
    , m_escape(*engine.videos(), client, session, uploads)
    , m_session(session)
    , m_presenter(presenter)
{
    m_nextLook.setSingleShot(true);
    m_nextLook.setInterval(std::chrono::seconds(30));
    connect(&m_nextLook, &QTimer::timeout, this, &Creations::settleAll);
    connect(&session, &Session::began, this, &Creations::settleAll);
    connect(engine.images(), &LibraryModel::loadedChanged, this, &Creations::settleAll);
    connect(engine.videos(), &LibraryModel::loadedChanged, this, &Creations::settleAll);
}

Gallery &Creations::galleryOf(const Creation &creation)
{
    if (creation.kind == Creation::video)
        return m_escape;
    return m_dream;
}

std::optional<Creation> Creations::find(const QUuid &id) const
{
    const std::optional<Creation> picture = m_dream.find(id);
    return picture ? picture : m_escape.find(id);
}

Creation Creations::newest(const Creation &creation) const
{
    Creation newest = find(creation.id).value_or(creation);
    newest.author = creation.author;
    return newest;
}

bool Creations::isPublished(const Creation &creation) const
{
    return creation.publication && !m_withdrawn.contains(creation.publication->remoteID);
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

void Creations::publish(const Creation &creation)
{
    run(creation.id, "Could not publish " + nounOf(creation),
        [this, creation] { return publishOnce(creation); });
}

// An answer that got lost may stand for a publication: then the feed says whether there is one.
QCoro::Task<> Creations::publishOnce(Creation creation)
{
    const QString account = m_session.userId();
    creation = co_await alive(this, upToDate(creation));
    std::optional<RequestError> problem;
    if (!creation.publication) {
        try {
            Gallery &gallery = galleryOf(creation);
            const Publication published = co_await alive(this, gallery.publish(creation.id, account));
            keep(creation, published);
        } catch (const RequestError &error) {
            problem = error;
        }
    }
    if (problem) {
        co_await alive(this, settle(creation, problem->isOutcomeUnknown()));
        if (!newest(creation).publication)
            throw *problem;
    }
    emit publicationsChanged();
}

void Creations::withdraw(const Creation &creation)
{
    run(creation.id, "Could not remove " + nounOf(creation) + " from the public feed",
        [this, creation] { return withdrawAndTell(creation); });
}

QCoro::Task<> Creations::withdrawAndTell(Creation creation)
{
    co_await alive(this, takeOffFeed(creation));
    m_presenter.showNotification({NotificationItem::success, "Removed from the public feed"});
    emit publicationsChanged();
}

QCoro::Task<> Creations::takeOffFeed(Creation creation)
{
    co_await alive(this, galleryOf(creation).withdraw(creation));
    m_withdrawn.insert(creation.publication->remoteID);
    keep(creation, std::nullopt);
}

void Creations::remove(const Creation &creation)
{
    run(creation.id, "Could not delete " + nounOf(creation),
        [this, creation] { return removeAndTell(creation); });
}

QCoro::Task<> Creations::removeAndTell(Creation creation)
{
    creation = co_await alive(this, upToDate(creation));
    if (creation.publication)
        co_await alive(this, withdrawAndTell(creation));
    removeFiles(creation);
    m_presenter.showNotification(deletionOf(creation));
}

QCoro::Task<> Creations::removeQuietly(Creation creation)
{
    creation = co_await alive(this, upToDate(creation));
    if (creation.publication)
        co_await alive(this, takeOffFeed(creation));
    removeFiles(creation);
}

void Creations::removeFiles(const Creation &creation)
{
    try {
        galleryOf(creation).remove(creation.id);
    } catch (const Error &error) {
        qCWarning(lcRecords).noquote() << error.message();
        throw Error("Please try again.");
    }
}

void Creations::remove(const QList<Creation> &creations)
{
    if (creations.size() == 1)
        remove(creations.first());
    else if (!creations.isEmpty())
        launch(removeAll(creations), "deletion of creations");
}

QCoro::Task<> Creations::removeAll(QList<Creation> creations)
{
    const QString all = QString("%1 %2s").arg(creations.size()).arg(nounOf(creations.first()));
    const ToastItem question{.headline = "Delete " + all + "?",
                             .message = "What is published goes from the public feed as well.",
                             .iconImage = "trash"};
    const bool agreed = co_await alive(this, m_presenter.confirm(question));
    if (!agreed)
        co_return;

    const auto isFree = [this](const Creation &creation) { return !isWorkingOn(creation); };
    const auto end = std::stable_partition(creations.begin(), creations.end(), isFree);
    for (auto creation = creations.begin(); creation != end; ++creation)
        m_running.insert(creation->id);
    emit changed();

    const qsizetype withdrawn = m_withdrawn.size();
    QString reason = "Please try again.";
    QElapsedTimer busy;
    busy.start();
    for (auto creation = end;
         creation != creations.begin();) { // from behind: what is in view moves only once
        --creation;
        const QString error = co_await alive(this, problemOf(removeQuietly(*creation)));
        if (!error.isEmpty())
            reason = error;
        m_running.remove(creation->id);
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
        creations, [this](const Creation &creation) { return find(creation.id).has_value(); });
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

void Creations::settleAll()
{
    if (m_session.state() != Session::SignedIn || !m_dream.isLoaded() || !m_escape.isLoaded())
        return;
    for (const feed_changes::Change &change : feed_changes::all()) {
        if (const std::optional<Creation> creation = find(change.id))
            run(change.id, {}, [this, creation] { return settle(*creation); });
        else if (!m_running.contains(change.id))
            feed_changes::end(change.id); // nobody has it any more
    }
}

QCoro::Task<> Creations::settle(Creation creation, bool mayStillArrive)
{
    Gallery &gallery = galleryOf(creation);
    std::chrono::seconds pause(1);
    while (const auto change = feed_changes::find(creation.id)) {
        const bool isOver = !mayStillArrive || !change->mayStillArrive();
        try {
            const std::optional<Publication> found = co_await alive(this, gallery.lookUp(*change));
            const Creation known = newest(creation);
            if (!found && known.publication && change->account == m_session.userId())
                co_await alive(this, gallery.withdraw(known)); // refused when it is on somebody else's feed
            const bool hasArrived = found.has_value() != known.publication.has_value();
            if (hasArrived || isOver) {
                keep(creation, found);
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

QCoro::Task<Creation> Creations::upToDate(Creation creation)
{
    if (!newest(creation).publication)
        co_await alive(this, settle(creation));
    co_return newest(creation);
}

// What is on the feed now, into the library. On a full disk it is shown at least, and the next run looks it
// up again.
void Creations::keep(const Creation &creation, const std::optional<Publication> &publication)
{
    Gallery &gallery = galleryOf(creation);
    const bool isThere = gallery.find(creation.id).has_value();
    if (!isThere && !gallery.isLoaded())
        return; // looked up again once it is
    try {
        if (isThere)
            gallery.setPublication(creation.id, publication);
        feed_changes::end(creation.id);
    } catch (const Error &error) {
        qCWarning(lcRecords).noquote() << error.message();
    }
}

void Creations::showFullSize(const Creation &picture)
{
    m_presenter.run("Could not open image", show(picture));
}

QCoro::Task<> Creations::show(Creation picture)
{
    auto reading = inBackground([file = picture.file] { return images::readPicture(file); });
    const QImage shown = co_await alive(this, std::move(reading));
    m_presenter.showPicture(shown);
    if (m_dream.canEnlarge(picture.id))
        run(picture.id, {}, [this, id = picture.id, shown] { return replaceShown(id, shown); });
}

// The job board tells what goes wrong here; the smaller picture is still a picture.
QCoro::Task<> Creations::replaceShown(QUuid id, QImage shown)
{
    const QImage larger = co_await alive(this, m_dream.enlarge(id));
    if (m_presenter.overlayShown() && m_presenter.overlay().image == shown)
        m_presenter.showPicture(larger);
}

} // namespace tindrel

#include "services/creations/creations.h"

#include "core/file_in_use.h"
#include "core/id.h"
#include "core/web_address.h"
#include "records/library_files.h"
#include "services/diffusion/diffusion_engine.h"
#include "services/downloads.h"
#include "services/presenter.h"
#include "store/images/picture_file.h"
#include "store/video/video_reader.h"

#include <QCoroTimer>
#include <QScopeGuard>

namespace tindrel
{
namespace
{

QString nounOf(const Creation &creation)
{
    return creation.kind == Creation::video ? "video" : "image";
}

// "image" or "3 images".
QString nameOf(const QList<Creation> &creations)
{
    const QString noun = nounOf(creations.first());
    return creations.size() == 1 ? noun : QString("%1 %2s").arg(creations.size()).arg(noun);
}

ToastItem deletionOf(const QList<Creation> &creations)
{
    return {.headline = "Delete " + nameOf(creations) + "?",
            .message = "What is published goes from the public feed as well.",
            .iconImage = "trash"};
}

ToastItem deletionOfCopies(const QList<Creation> &creations)
{
    return {.headline = "Delete " + nameOf(creations) + " on this machine?",
            .message = "What this account may not take off the public feed stays there.",
            .iconImage = "trash"};
}

ToastItem lossOf(const Creation &creation, const QString &reason)
{
    const QString noun = nounOf(creation);
    return {.headline = "Remove " + noun + " from the public feed?",
            .message = reason + " Without a copy on this machine, the " + noun + " may be lost for good.",
            .iconImage = "trash",
            .destructive = true};
}

// It may be missing, or end in the middle.
void requireWhole(Creation::Kind kind, const QString &file)
{
    if (kind == Creation::video)
        requireWholeVideo(file);
    else
        images::readPicture(file, {64, 64}); // quickly: HEIC holds a small one as well
}

NotificationItem successOf(const QList<Creation> &creations)
{
    NotificationItem done{.notificationType = NotificationItem::success, .iconImage = "trash"};
    if (creations.size() > 1) {
        done.headline = nameOf(creations) + " were deleted.";
    } else if (creations.first().kind == Creation::video) {
        done.headline = "Success";
        done.message = "Video was deleted.";
    } else {
        done.headline = "Image was deleted.";
    }
    return done;
}

NotificationItem failureOf(const QList<Creation> &creations, qsizetype left, const QString &reason)
{
    const QString headline = creations.size() == 1
                                 ? "Could not delete " + nameOf(creations)
                                 : QString("%1 of %2 could not be deleted").arg(left).arg(nameOf(creations));
    return {.notificationType = NotificationItem::error,
            .headline = headline,
            .message = reason,
            .iconImage = "trash.slash"};
}

} // namespace

Creations::Creations(RequestClient &client, const Session &session, Uploads &uploads, Downloads &downloads,
                     DiffusionEngine &engine, Presenter &presenter, QObject *parent)
    : QObject(parent)
    , m_dream(engine, client, session, uploads)
    , m_escape(*engine.videos(), client, session, uploads)
    , m_session(session)
    , m_downloads(downloads)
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
    const QString account = m_session.userId(); // who asks: it goes out under no other name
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
    m_presenter.showNotification({NotificationItem::success, "Published to the public feed"});
    emit publicationsChanged();
}

void Creations::withdraw(const Creation &creation)
{
    run(creation.id, "Could not remove " + nounOf(creation) + " from the public feed",
        [this, creation] { return withdrawAndTell(creation); });
}

QCoro::Task<> Creations::withdrawAndTell(Creation creation)
{
    const QString account = m_session.userId(); // who asks: nothing is withdrawn in another name
    const QString library = creation.kind == Creation::video ? videoLibraryFolder() : imageLibraryFolder();
    const FileInUse lastCopy(library + '/' + idText(creation.id));
    std::optional<Error> problem;
    try {
        co_await alive(this, bringHere(creation));
    } catch (const Cancelled &) {
        throw;
    } catch (const Error &error) {
        problem = error;
    }
    if (problem && m_session.userId() == account) {
        const bool agreed = co_await alive(this, m_presenter.confirm(lossOf(creation, problem->message())));
        if (!agreed)
            co_return;
    }
    if (m_session.userId() != account)
        throw Cancelled();
    co_await alive(this, takeOffFeed(creation));
    m_presenter.showNotification({NotificationItem::success, "Removed from the public feed"});
    emit publicationsChanged();
}

// Unless the library has it, and can show it.
QCoro::Task<> Creations::bringHere(Creation creation)
{
    Gallery &gallery = galleryOf(creation);
    if (!gallery.isLoaded())
        co_await alive(this, gallery.load());
    const std::optional<Creation> known = gallery.find(creation.id);
    if (known) {
        auto looking = inBackground([known] { requireWhole(known->kind, known->file); });
        const QString damage = co_await alive(this, problemOf(std::move(looking)));
        if (damage.isEmpty())
            co_return;
    }
    const MediaKind kind = creation.kind == Creation::video ? MediaKind::film : MediaKind::picture;
    const QUrl address = requireWebAddress(creation.publication.value_or(Publication()).address);
    const QString file = co_await alive(this, m_downloads.fetch(address, kind));
    auto looking = inBackground([creation, file] { requireWhole(creation.kind, file); });
    co_await alive(this, std::move(looking));
    co_await alive(this, gallery.add(known.value_or(creation), file));
}

QCoro::Task<> Creations::takeOffFeed(Creation creation)
{
    co_await alive(this, galleryOf(creation).withdraw(creation));
    m_withdrawn.insert(creation.publication->remoteID);
    keep(creation, std::nullopt);
}

void Creations::remove(const QList<Creation> &creations)
{
    if (!creations.isEmpty())
        launch(removeAll(creations), "deletion of creations");
}

// Several go after a question. What another account has published goes here alone, after another one.
QCoro::Task<> Creations::removeAll(QList<Creation> creations)
{
    if (creations.size() > 1) {
        const bool agreed = co_await alive(this, m_presenter.confirm(deletionOf(creations)));
        if (!agreed)
            co_return;
    }
    const QList<Creation> ofOthers = co_await alive(this, removeOwn(creations));
    if (ofOthers.isEmpty())
        co_return;
    const bool agreed = co_await alive(this, m_presenter.confirm(deletionOfCopies(ofOthers)));
    if (!agreed)
        co_return;
    co_await alive(this, removeHere(ofOthers));
    tellOfDeletion(ofOthers);
}

QCoro::Task<QList<Creation>> Creations::removeOwn(QList<Creation> creations)
{
    const QString account = m_session.userId(); // who asks: nothing is withdrawn in another name
    creations.removeIf([this](const Creation &creation) { return isWorkingOn(creation); });
    setWorkingOn(creations, true);
    const auto end = qScopeGuard([self = QPointer(this), creations] { // also when the session ends meanwhile
        if (self)
            self->setWorkingOn(creations, false);
    });

    QList<Creation> onlyHere, onFeed;
    for (const Creation &creation : std::as_const(creations)) {
        const bool mayBePublic = newest(creation).publication || feed_changes::find(creation.id);
        (mayBePublic ? onFeed : onlyHere).append(creation);
    }
    co_await alive(this, removeHere(onlyHere)); // which waits for no answer
    const OffFeed offFeed = co_await alive(this, takeAllOffFeed(onFeed, account));
    co_await alive(this, removeHere(offFeed.gone));
    tellOfDeletion(onlyHere + offFeed.gone + offFeed.kept, offFeed.problem);
    m_nextLook.start();
    co_return offFeed.ofOthers;
}

void Creations::setWorkingOn(const QList<Creation> &creations, bool working)
{
    for (const Creation &creation : creations) {
        if (working)
            m_running.insert(creation.id);
        else
            m_running.remove(creation.id);
    }
    emit changed();
}

auto Creations::takeAllOffFeed(QList<Creation> creations, QString account) -> QCoro::Task<OffFeed>
{
    const qsizetype withdrawn = m_withdrawn.size();
    OffFeed result;
    for (Creation &creation : creations) {
        try {
            creation = co_await alive(this, upToDate(creation));
            if (m_session.userId() != account)
                throw Cancelled();
            if (creation.publication)
                co_await alive(this, takeOffFeed(creation));
            result.gone.append(creation);
        } catch (const Cancelled &) {
            throw;
        } catch (const RequestError &error) {
            const bool isOfOthers = error.status() == 403;
            (isOfOthers ? result.ofOthers : result.kept).append(creation);
            if (!isOfOthers)
                result.problem = error.message();
        } catch (const Error &error) {
            result.kept.append(creation);
            result.problem = error.message();
        }
    }
    if (m_withdrawn.size() != withdrawn)
        emit publicationsChanged();
    co_return result;
}

QCoro::Task<> Creations::removeHere(QList<Creation> creations)
{
    if (creations.isEmpty())
        co_return;
    QList<QUuid> ids;
    for (const Creation &creation : creations)
        ids.append(creation.id);
    const QString problem = co_await alive(this, problemOf(galleryOf(creations.first()).remove(ids)));
    if (!problem.isEmpty())
        qCWarning(lcRecords).noquote() << problem;
}

// `reason` is the service's, where that kept some.
void Creations::tellOfDeletion(const QList<Creation> &creations, const QString &reason)
{
    if (creations.isEmpty())
        return;
    const auto isThere = [this](const Creation &creation) { return find(creation.id).has_value(); };
    const auto left = std::ranges::count_if(creations, isThere);
    const QString why = reason.isEmpty() ? "Please try again." : reason;
    m_presenter.showNotification(left > 0 ? failureOf(creations, left, why) : successOf(creations));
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
        if (m_session.state() != Session::SignedIn)
            throw Cancelled(); // the next session looks it up
        const bool isOver = !mayStillArrive || !change->mayStillArrive();
        try {
            std::optional<Publication> found =
                co_await alive(this, gallery.lookUp(creation.id, change->account));
            const Creation known = newest(creation);
            const bool hasArrived = found.has_value() != known.publication.has_value();
            // What isn't with the account that asked may be with the one that is here now.
            const QString account = m_session.userId();
            if (!found && account != change->account)
                found = co_await alive(this, gallery.lookUp(creation.id, account));
            // With neither: gone, or a third account's, which the service keeps.
            if (!found && known.publication)
                co_await alive(this, gallery.withdraw(known));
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
    const QImage shown = co_await alive(this, m_presenter.showPicture(std::move(reading)));
    if (!shown.isNull() && m_dream.canEnlarge(picture.id))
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

#pragma once

#include "services/creations/dream.h"
#include "services/creations/escape.h"

#include <QSet>
#include <QTimer>
#include <functional>

namespace tindrel
{

class Downloads;
class Presenter;

// Looks after the pictures and videos that were made here: publishes them, withdraws them, deletes them,
// enlarges them. What fails is told to the user, and leaves the creation as it was.
//
// Each has one run at a time: whatever else is asked for it meanwhile does nothing.
//
// What became of a change of the feed is looked up wherever that got lost: at once, or by the next run of the
// application (feed_changes.h).
class Creations : public QObject
{
    Q_OBJECT

public:
    Creations(RequestClient &client, const Session &session, Uploads &uploads, Downloads &downloads,
              DiffusionEngine &engine, Presenter &presenter, QObject *parent = nullptr);

    void publish(const Creation &creation);
    // The last copy comes into the library first. Where it can't, it goes only after a question.
    void withdraw(const Creation &creation);
    // From the feed as well. Several go after a question and with one message, first those that are only here.
    void remove(const QList<Creation> &creations);

    // Over the whole window. A picture that was never enlarged is, and then takes the place of the smaller
    // one.
    void showFullSize(const Creation &picture);

    Creation newest(const Creation &creation) const; // as the library holds it, where it does
    bool isWorkingOn(const Creation &creation) const { return m_running.contains(creation.id); }
    bool isWorking() const { return !m_running.isEmpty(); } // on any
    bool isPublished(const Creation &creation) const;

signals:
    void changed(); // what the functions above say
    void publicationsChanged();

private:
    using Flow = std::function<QCoro::Task<>()>;

    Gallery &galleryOf(const Creation &creation);
    std::optional<Creation> find(const QUuid &id) const;

    // The only run of this creation until it ends. Without words for a failure, nobody is told of one.
    void run(const QUuid &id, const QString &failure, const Flow &flow);
    QCoro::Task<> follow(QUuid id, QString failure, Flow flow);

    QCoro::Task<> publishOnce(Creation creation);
    QCoro::Task<> withdrawAndTell(Creation creation);
    QCoro::Task<> bringHere(Creation creation);
    QCoro::Task<> takeOffFeed(Creation creation);

    struct OffFeed {
        QList<Creation> gone;     // or never there
        QList<Creation> ofOthers; // only who published them may withdraw them
        QList<Creation> kept;     // for another reason, which is the problem
        QString problem;
    };
    QCoro::Task<> removeAll(QList<Creation> creations);
    QCoro::Task<QList<Creation>> removeOwn(QList<Creation> creations); // gives back the others
    QCoro::Task<OffFeed> takeAllOffFeed(QList<Creation> creations, QString account);
    QCoro::Task<> removeHere(QList<Creation> creations);
    void tellOfDeletion(const QList<Creation> &creations, const QString &reason = {});
    void setWorkingOn(const QList<Creation> &creations, bool working);

    // Brings the library in line with the feed, where a change of that has no known end.
    QCoro::Task<> settle(Creation creation, bool mayStillArrive = true);
    void settleAll(); // as soon as somebody is signed in and the libraries are read
    QCoro::Task<Creation> upToDate(Creation creation); // once it is known whether it is public
    void keep(const Creation &creation, const std::optional<Publication> &publication);

    QCoro::Task<> show(Creation picture);
    QCoro::Task<> replaceShown(QUuid id, QImage shown);

    Dream m_dream;
    Escape m_escape;
    const Session &m_session;
    Downloads &m_downloads;
    Presenter &m_presenter;
    QSet<QUuid> m_running;
    QSet<QUuid> m_withdrawn; // by their ids on the feed, whose cards can't know it
    QTimer m_nextLook;
};

} // namespace tindrel

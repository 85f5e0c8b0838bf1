#pragma once

#include "services/creations/dream.h"
#include "services/creations/escape.h"
#include "services/diffusion/diffusion_engine.h"

#include <QSet>
#include <QTimer>
#include <functional>

namespace tindrel
{

class Presenter;

// Looks after the pictures and videos that were made here: publishes them, withdraws them, deletes them,
// enlarges them. What fails is told to the user, and leaves the record as it was.
//
// Records are a GeneratedImage or a GeneratedVideo::Micro. Each has one run at a time: whatever else is asked
// for it meanwhile does nothing.
//
// What became of a change of the feed is looked up wherever that got lost: at once, or by the next run of the
// application (feed_changes.h).
class Creations : public QObject
{
    Q_OBJECT

public:
    Creations(RequestClient &client, const Session &session, Uploads &uploads, DiffusionEngine &engine,
              Presenter &presenter, QObject *parent = nullptr);

    template <typename Record>
    void publish(const Record &record);
    template <typename Record>
    void withdraw(const Record &record);
    template <typename Record>
    void remove(const Record &record); // from the feed as well
    template <typename Record>
    void remove(const QList<Record> &records); // after a question, with one message for all of them

    // Over the whole window. A picture that was never enlarged is, and then takes the place of the smaller
    // one.
    void showFullSize(const GeneratedImage &image);

    template <typename Record>
    bool isWorkingOn(const Record &record) const;
    // For a record that is not in the library, and can't say so itself.
    bool isWithdrawn(const QUuid &remoteID) const { return m_withdrawn.contains(remoteID); }

signals:
    void changed(); // what the two functions above say
    void publicationsChanged();

private:
    using Flow = std::function<QCoro::Task<>()>;

    // The only run of this record until it ends. Without words for a failure, nobody is told of one.
    void run(const QUuid &id, const QString &failure, const Flow &flow);
    QCoro::Task<> follow(QUuid id, QString failure, Flow flow);

    void settleAll(); // as soon as somebody is signed in and the libraries are read
    template <typename Record>
    void settleQuietly(const Record &record);
    // Brings the library in line with the feed, where a change of that has no known end.
    template <typename Record>
    QCoro::Task<> settle(Record record, bool mayStillArrive = true);
    template <typename Record>
    void keep(const Record &record, const std::optional<Record> &published);
    template <typename Record>
    Record newest(const Record &record); // as the library holds it
    template <typename Record>
    QCoro::Task<Record> upToDate(Record record); // the same, once it is known whether it is public

    template <typename Record>
    QCoro::Task<> publishRecord(Record record);
    template <typename Record>
    QCoro::Task<> withdrawRecord(Record record);
    template <typename Record>
    QCoro::Task<> takeOffFeed(Record record);
    template <typename Record>
    QCoro::Task<> removeRecord(Record record);
    template <typename Record>
    QCoro::Task<> removeRecords(QList<Record> records);
    template <typename Record>
    QCoro::Task<> removeQuietly(Record record);
    template <typename Record>
    void removeFiles(const Record &record);

    QCoro::Task<GeneratedImage> send(GeneratedImage image, QString account); // as it is on the feed then
    QCoro::Task<GeneratedVideo::Micro> send(GeneratedVideo::Micro video, QString account);
    QCoro::Task<std::optional<GeneratedImage>> lookUp(GeneratedImage image, feed_changes::Change change);
    QCoro::Task<std::optional<GeneratedVideo::Micro>> lookUp(GeneratedVideo::Micro video,
                                                             feed_changes::Change change);
    QCoro::Task<> takeBack(GeneratedImage image) { return m_dream.deleteGeneratedImage(std::move(image)); }
    QCoro::Task<> takeBack(GeneratedVideo::Micro video) { return m_escape.remove(std::move(video)); }
    ImageLibrary &libraryOf(const GeneratedImage &) { return *m_engine.images(); }
    VideoLibrary &libraryOf(const GeneratedVideo::Micro &) { return *m_engine.videos(); }

    bool canEnlarge(const GeneratedImage &image) const;
    QCoro::Task<QImage> enlarge(GeneratedImage image); // its new picture
    QCoro::Task<> show(GeneratedImage image);
    QCoro::Task<> replaceShown(GeneratedImage image, QImage shown);

    Dream m_dream;
    Escape m_escape;
    const Session &m_session;
    DiffusionEngine &m_engine;
    Presenter &m_presenter;
    QSet<QUuid> m_running;
    QSet<QUuid> m_withdrawn;
    QTimer m_nextLook;
};

} // namespace tindrel

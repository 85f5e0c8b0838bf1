#pragma once

#include "services/creations/dream.h"
#include "services/creations/escape.h"
#include "services/diffusion/diffusion_engine.h"

#include <QSet>
#include <functional>

namespace tindrel
{

class Presenter;

// Looks after the pictures and videos that were made here: publishes them, withdraws them, deletes them,
// enlarges them. What fails is told to the user, and leaves the record as it was.
//
// Records are a GeneratedImage or a GeneratedVideo::Micro. Each has one run at a time: whatever else is asked
// for it meanwhile does nothing.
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

    QCoro::Task<GeneratedImage> send(GeneratedImage image); // as it is on the feed then
    QCoro::Task<GeneratedVideo::Micro> send(GeneratedVideo::Micro video);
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
    DiffusionEngine &m_engine;
    Presenter &m_presenter;
    QSet<QUuid> m_running;
    QSet<QUuid> m_withdrawn;
};

} // namespace tindrel

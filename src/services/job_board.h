#pragma once

#include "net/transfer.h"
#include "services/record_list.h"

#include <QPointer>
#include <stop_token>

namespace tindrel
{

// The five shapes from which every long-running job is drawn.
struct JobStatus {
    Q_GADGET
    QML_ANONYMOUS
    Q_PROPERTY(State state MEMBER state)
    Q_PROPERTY(double fraction MEMBER fraction)
    Q_PROPERTY(QString text MEMBER text)

public:
    enum State { inProgress, inProgressIndefinite, error, idle, complete };
    Q_ENUM(State)

    State state = idle;
    double fraction = 0; // of the work done, from 0 to 1
    QString text;        // how far it is, which step it is at, or what went wrong

    bool operator==(const JobStatus &) const = default;
};

struct JobEntry {
    enum Kind { Work, Download, Upload };

    qint64 id = 0;
    QString title;
    JobStatus status;
    bool canCancel = false;
    Kind kind = Work;
    std::stop_source stop;
    QString name = title; // it began with
    QString work;         // that is lost when the application ends
};
BOOST_DESCRIBE_STRUCT(JobEntry, (), (title, canCancel))

class Job;

// Everything that takes its time: downloads, unpacking, generating, uploads. One entry each, newest last.
class JobBoard : public TINDREL_LIST_OF(JobEntry)
{
    Q_OBJECT
    Q_PROPERTY(bool busy READ busy NOTIFY busyChanged)
    Q_PROPERTY(bool uploading READ uploading NOTIFY countChanged)

public:
    using Kind = JobEntry::Kind;
    using enum JobEntry::Kind;

    explicit JobBoard(QObject *parent = nullptr);

    // Puts an entry up, which the returned job keeps. An error that the last of this title left goes. Where the
    // title tells a step, `work` says what is made. Main thread only.
    [[nodiscard]] Job start(const QString &title, bool canCancel = false, Kind kind = Work,
                            const QString &work = {});

    Q_INVOKABLE void cancel(qint64 id); // asks the job to stop
    void cancelAll(Kind kind);
    Q_INVOKABLE void dismiss(qint64 id); // takes away the error that a job left

    QStringList running() const; // what they make: an error left behind keeps nobody busy
    bool busy() const { return !running().isEmpty(); }

    bool uploading() const;
    JobStatus status(qint64 id) const; // idle when there is no such entry

signals:
    void busyChanged();
    void failed(const QString &title, const QString &message);

private:
    friend class Job;

    void update(qint64 id, const JobStatus &status);
    void setTitle(qint64 id, const QString &title);
    void finish(qint64 id);
    int rowOf(qint64 id) const;

    qint64 m_lastId = 0;
};

// The running side of an entry. Whatever way the work ends, the entry goes with this object; only an error
// given to fail() stays on the board until it is dismissed. May be used and destroyed on any thread.
class Job
{
public:
    Job() = default;
    Job(Job &&other) noexcept { swap(other); }
    Job &operator=(Job &&other) noexcept
    {
        Job(std::move(other)).swap(*this);
        return *this;
    }
    ~Job();

    qint64 id() const { return m_id; }
    void setTitle(const QString &title);
    void progress(double fraction, const QString &text);
    void progress(const TransferProgress &progress) { this->progress(progress.fraction(), progress.text()); }
    void progress(const QString &text); // no measure of how much is done
    void fail(const QString &message);

    std::stop_token stopToken() const { return m_stop; }
    bool isCancelled() const { return m_stop.stop_requested(); }

private:
    friend class JobBoard;
    Job(JobBoard *board, qint64 id, std::stop_token stop) : m_board(board), m_id(id), m_stop(std::move(stop))
    {
    }

    void swap(Job &other) noexcept
    {
        std::swap(m_board, other.m_board);
        std::swap(m_id, other.m_id);
        std::swap(m_stop, other.m_stop);
        std::swap(m_failed, other.m_failed);
    }
    template <typename Change>
    void onBoard(Change change) const;

    QPointer<JobBoard> m_board;
    qint64 m_id = 0;
    std::stop_token m_stop;
    bool m_failed = false;
};

} // namespace tindrel

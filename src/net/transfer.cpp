#include "net/transfer.h"

#include "core/disk_space.h"
#include "core/file_lock.h"
#include "core/files.h"
#include "core/formats.h"
#include "core/task.h"
#include "net/log.h"

#include <QDateTime>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QFile>
#include <QFileInfo>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <memory>

namespace tindrel
{

static QString partOf(const QString &target)
{
    return target + ".part";
}

static QString markOf(const QString &target)
{
    return target + ".mark";
}

QString TransferProgress::text() const
{
    return byteCountText(done) + " / " + byteCountText(total);
}

void TransferControl::requireAllowed(qint64 bytes) const
{
    if (bytes > mostBytes)
        throw TooLarge(
            QString("This file is larger than the %1 that are fetched here.").arg(byteCountText(mostBytes)));
}

namespace
{

struct Reporter {
    const TransferControl &control;
    QElapsedTimer sinceLast = {};

    void operator()(qint64 done, qint64 announced)
    {
        if (sinceLast.isValid() && sinceLast.elapsed() < 100 && done != announced)
            return;
        sinceLast.start();
        control.progress({done, announced >= done && announced > 0 ? announced : done + 1'000'000});
    }
};

// Any thread may ask for it, and so may a handler of the reply's own signals.
void abortSoon(QNetworkReply &reply)
{
    QMetaObject::invokeMethod(&reply, "abort", Qt::QueuedConnection);
}

// Waits until the reply has ended, and throws unless it has ended well.
void finish(QNetworkReply &reply, const TransferControl &control)
{
    QEventLoop loop;
    QObject::connect(&reply, &QNetworkReply::finished, &loop, &QEventLoop::quit);
    {
        const std::stop_callback abort(control.stop, [&reply] { abortSoon(reply); });
        if (!reply.isFinished())
            loop.exec();
    }
    if (control.stop.stop_requested())
        throw Cancelled();
}

int statusOf(const QNetworkReply &reply)
{
    return reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
}

QNetworkRequest requestFor(const QUrl &address, const TransferControl &control)
{
    QNetworkRequest request(address);
    request.setTransferTimeout(int(control.patience.count()));
    // When the network library follows by itself, the answer has the headers of all others before it, too.
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
    return request;
}

[[noreturn]] void failOnWriting(const QFile &file)
{
    const QString reason = file.error() == QFile::NoError ? qt_error_string() : file.errorString();
    throw Error("The download could not be stored: " + reason);
}

// The part of a file that has arrived, and the mark by which the server knows the file it belongs to.
class PartialFile
{
public:
    explicit PartialFile(const QString &target) : m_file(partOf(target)), m_markFile(markOf(target))
    {
        if (m_markFile.open(QIODevice::ReadOnly))
            m_mark = m_markFile.readAll();
        m_markFile.close();
        if (!m_file.open(QIODevice::ReadWrite))
            failOnWriting(m_file);
        if (m_mark.isEmpty())
            startAgain({});
    }

    // Nothing is left behind that no later call could go on with.
    ~PartialFile()
    {
        if (m_file.isOpen() && m_mark.isEmpty())
            m_file.remove();
    }

    qint64 size() const { return m_file.size(); }
    const QByteArray &mark() const { return m_mark; }

    void startAgain(const QByteArray &mark)
    {
        m_mark = mark.startsWith("W/") ? QByteArray() : mark; // a weak mark doesn't promise the same bytes
        m_file.resize(0);
        m_markFile.remove();
        if (!m_mark.isEmpty() && m_markFile.open(QIODevice::WriteOnly)) {
            m_markFile.write(m_mark);
            m_markFile.close();
        }
    }

    void append(const QByteArray &bytes)
    {
        m_file.seek(m_file.size());
        if (m_file.write(bytes) != bytes.size())
            failOnWriting(m_file);
    }

    void moveTo(const QString &target)
    {
        if (!m_file.flush())
            failOnWriting(m_file);
        moveIntoPlace(m_file.fileName(), target); // before it is closed: the destructor sees to open ones
        m_file.close();
        m_markFile.remove();
    }

private:
    QFile m_file;
    QFile m_markFile;
    QByteArray m_mark;
};

class Download
{
public:
    Download(const QUrl &address, const QString &target, const TransferControl &control)
        : m_address(address)
        , m_folder(QFileInfo(target).path())
        , m_control(control)
        , m_partial(target)
    {
    }

    void run(const QString &target)
    {
        if (!fetch()) {
            m_partial.startAgain({});
            fetch();
        }
        m_partial.moveTo(target);
    }

private:
    // False when the server cannot go on where the partial file ends.
    bool fetch()
    {
        constexpr int mostRedirects = 10;
        QUrl address = m_address;
        for (int redirects = 0; redirects <= mostRedirects; ++redirects) {
            const std::unique_ptr<QNetworkReply> reply = ask(address);
            const QUrl target = reply->attribute(QNetworkRequest::RedirectionTargetAttribute).toUrl();
            if (target.isEmpty())
                return isDone(*reply);
            const QUrl next = address.resolved(target);
            if (next.scheme() != "https" && next.scheme() != address.scheme())
                break;
            address = next;
        }
        throw Error("The file could not be downloaded: its address leads nowhere.");
    }

    std::unique_ptr<QNetworkReply> ask(const QUrl &address)
    {
        QNetworkRequest request = requestFor(address, m_control);
        request.setRawHeader("Accept-Encoding",
                             "identity"); // the bytes as they are, to count and resume them
        m_start = m_partial.size();
        if (m_start > 0) {
            request.setRawHeader("Range", "bytes=" + QByteArray::number(m_start) + '-');
            request.setRawHeader("If-Range", m_partial.mark());
        }
        std::unique_ptr<QNetworkReply> reply(m_manager.get(request));
        reply->setReadBufferSize(1024 * 1024);
        m_begun = false;
        QObject::connect(reply.get(), &QNetworkReply::readyRead, reply.get(),
                         [this, arriving = reply.get()] { receive(*arriving); });
        finish(*reply, m_control);
        if (!m_failure && reply->error() == QNetworkReply::NoError)
            receive(*reply); // what came last, or nothing at all
        return reply;
    }

    bool isDone(const QNetworkReply &reply) const
    {
        if (m_failure)
            std::rethrow_exception(m_failure);
        const int status = statusOf(reply);
        if (m_start > 0 && (status == 416 || (status == 206 && !m_begun)))
            return false;
        if (status != 0 && status / 100 != 2)
            throw Error(QString("The file could not be downloaded (status %1).").arg(status));
        const bool isWhole = !m_expected || m_partial.size() == *m_expected;
        if (reply.error() != QNetworkReply::NoError || !isWhole)
            throw Interrupted("The download was interrupted. Please check your connection.");
        return true;
    }

    void receive(QNetworkReply &reply)
    {
        try {
            if (!m_begun && !begin(reply)) {
                abortSoon(reply);
                return;
            }
            m_partial.append(reply.readAll());
            checkSize();
            m_report(m_partial.size(), m_expected.value_or(0));
        } catch (...) {
            m_failure = std::current_exception();
            abortSoon(reply);
        }
    }

    // False for an error page, and for another part of the file than was asked for.
    bool begin(const QNetworkReply &reply)
    {
        const int status = statusOf(reply);
        const QByteArray next = "bytes " + QByteArray::number(m_partial.size()) + '-';
        if (status / 100 != 2 || (status == 206 && !reply.rawHeader("Content-Range").startsWith(next)))
            return false;
        if (status != 206)
            m_partial.startAgain(reply.rawHeader("ETag"));
        m_expected.reset();
        if (const auto length = reply.header(QNetworkRequest::ContentLengthHeader); length.isValid())
            m_expected = m_partial.size() + length.toLongLong();
        const qint64 whole = m_expected.value_or(m_partial.size());
        m_control.requireAllowed(whole);
        requireSpace(m_folder, whole - m_partial.size(), "this file");
        m_begun = true;
        return true;
    }

    // Where the server didn't tell the length, or not the true one.
    void checkSize()
    {
        constexpr qint64 step = 8'000'000;
        m_control.requireAllowed(m_partial.size());
        if (m_partial.size() < m_nextCheck)
            return;
        requireSpace(m_folder, 0, "this file");
        m_nextCheck = m_partial.size() + step;
    }

    const QUrl m_address;
    const QString m_folder;
    const TransferControl &m_control;
    Reporter m_report{m_control};
    QNetworkAccessManager m_manager;
    PartialFile m_partial;
    qint64 m_start = 0;               // what was there before the last request
    std::optional<qint64> m_expected; // the whole length, where the server tells it
    qint64 m_nextCheck = 0;
    bool m_begun = false;
    std::exception_ptr m_failure;
};

} // namespace

void downloadFile(const QUrl &address, const QString &target, const TransferControl &control)
{
    const QDateTime before = QFileInfo(target).lastModified();
    const FileLock lock(target, control.stop);
    if (QFile::exists(target) && QFileInfo(target).lastModified() != before)
        return; // another job was quicker
    // While this one waited. Or the end of the application would wait for the server.
    if (control.stop.stop_requested())
        throw Cancelled();
    qCDebug(lcNetwork).noquote() << "Downloading from" << address.host();
    try {
        Download(address, target, control).run(target);
    } catch (const TooLarge &) {
        QFile::remove(partOf(target));
        QFile::remove(markOf(target));
        throw;
    }
}

void uploadToSignedAddress(const QUrl &address, QIODevice &bytes, const QByteArray &contentType,
                           const TransferControl &control, const QByteArray &access)
{
    QNetworkAccessManager manager;
    QNetworkRequest request = requestFor(address, control);
    request.setRawHeader("x-amz-acl", access);
    request.setRawHeader("Content-Type", contentType);

    Reporter report{control};
    const std::unique_ptr<QNetworkReply> reply(manager.put(request, &bytes));
    QObject::connect(reply.get(), &QNetworkReply::uploadProgress, reply.get(),
                     [&](qint64 sent, qint64 total) {
                         if (total > 0)
                             report(sent, total);
                     });
    finish(*reply, control);

    const int status = statusOf(*reply);
    if (status != 0 && status / 100 != 2)
        throw Error(QString("The file was refused by the store (status %1).").arg(status));
    if (reply->error() != QNetworkReply::NoError)
        throw Interrupted("The upload was interrupted. Please check your connection.");
}

} // namespace tindrel

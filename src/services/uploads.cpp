#include "services/uploads.h"

#include "core/overloaded.h"
#include "core/web_address.h"
#include "net/transfer.h"

#include <QBuffer>
#include <QFile>

namespace tindrel
{

// Uploads that succeed or fail together.
struct Uploads::Group {
    QPointer<JobBoard> board;
    QList<qint64> jobs = {};
    std::exception_ptr failure = nullptr;

    void fail(std::exception_ptr reason)
    {
        if (failure)
            return;
        failure = std::move(reason);
        for (const qint64 job : std::as_const(jobs)) {
            if (board)
                board->cancel(job);
        }
    }
};

static qint64 sizeOf(const Upload &upload)
{
    return std::visit([](const auto &bytes) { return qint64(bytes.size()); }, upload.bytes);
}

static std::unique_ptr<QIODevice> openBytes(const Upload &upload)
{
    std::unique_ptr<QIODevice> device =
        std::visit(Overloaded{
                       [](const QByteArray &bytes) -> std::unique_ptr<QIODevice> {
                           auto buffer = std::make_unique<QBuffer>();
                           buffer->setData(bytes);
                           return buffer;
                       },
                       [](const QFileInfo &file) -> std::unique_ptr<QIODevice> {
                           return std::make_unique<QFile>(file.filePath());
                       },
                   },
                   upload.bytes);
    if (!device->open(QIODevice::ReadOnly))
        throw Error(QString("%1 could not be read: %2").arg(upload.filename, device->errorString()));
    return device;
}

Uploads::Uploads(RequestClient &client, JobBoard &board, QObject *parent)
    : QObject(parent)
    , m_client(client)
    , m_board(board)
{
}

Uploads::~Uploads()
{
    cancelAll();
}

void Uploads::cancelAll()
{
    m_board.cancelAll(JobBoard::Upload);
}

QCoro::Task<QString> Uploads::upload(Upload upload)
{
    const QStringList addresses = co_await uploadAll(QList<Upload>(1, upload));
    co_return addresses.first();
}

QCoro::Task<QStringList> Uploads::uploadAll(QList<Upload> uploads)
{
    const auto group = std::make_shared<Group>(Group{&m_board});
    std::vector<QCoro::Task<QString>> running;
    for (const Upload &upload : uploads)
        running.push_back(uploadInGroup(upload, group));

    QStringList addresses;
    for (QCoro::Task<QString> &upload : running) {
        const QString address = co_await upload;
        addresses.append(address);
    }
    if (group->failure)
        std::rethrow_exception(group->failure);
    co_return addresses;
}

QCoro::Task<QString> Uploads::uploadInGroup(Upload upload, std::shared_ptr<Group> group)
{
    const auto job = std::make_shared<Job>(m_board.start(upload.taskName, true, JobBoard::Upload));
    group->jobs.append(job->id());
    QString address;
    try {
        address = co_await store(upload, job);
    } catch (...) {
        group->fail(std::current_exception());
    }
    co_return address;
}

QCoro::Task<QString> Uploads::store(Upload upload, std::shared_ptr<Job> job)
{
    const Media::UploadData description{upload.bucketID, upload.filename, sizeOf(upload), upload.mediaType};
    const Request registration =
        Request::post("/v1/media").with(description).until(job->stopToken()).repeatable();
    const auto media = co_await alive(this, m_client.request<Media::Personal>(registration));
    const QUrl address = requireWebAddress(media.putUploadRequestURL.value_or(""));
    requireWebAddress(media.global.mediaURL); // what nobody can fetch need not be sent

    auto transfer = inBackground(
        [upload, job, address] {
            const auto report = [&job](const TransferProgress &progress) { job->progress(progress); };
            const auto bytes = openBytes(upload);
            uploadToSignedAddress(address, *bytes, mimeTypeOf(upload.mediaType), {report, job->stopToken()},
                                  upload.acl);
        },
        &m_threads);
    co_await alive(this, std::move(transfer));
    co_return media.global.mediaURL;
}

} // namespace tindrel

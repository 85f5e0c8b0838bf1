#pragma once

#include "core/task.h"
#include "net/request_client.h"
#include "records/media.h"
#include "services/job_board.h"

#include <QFileInfo>
#include <QThreadPool>
#include <variant>

namespace tindrel
{

struct Upload {
    QString taskName; // what the user reads meanwhile
    MediaType mediaType = MediaType::data;
    QString filename;                          // as the service stores it
    std::variant<QByteArray, QFileInfo> bytes; // a file is read as it is sent
    std::optional<QString> bucketID = {};
    QByteArray acl = "public-read"; // who may fetch it, in the store's words
};

// Puts files into the product's media storage: registers each, then sends its bytes to the address it is
// given.
//
//   const Upload picture{"Uploading Image", MediaType::image, name, jpeg};
//   const QString address = co_await alive(this, m_uploads.upload(picture));
class Uploads : public QObject
{
    Q_OBJECT

public:
    Uploads(RequestClient &client, JobBoard &board, QObject *parent = nullptr);
    ~Uploads() override;

    // Public addresses of the stored files, in the order given. All run at once; the first failure stops the
    // others and is thrown.
    QCoro::Task<QStringList> uploadAll(QList<Upload> uploads);
    QCoro::Task<QString> upload(Upload upload);

    void cancelAll();

private:
    struct Group;

    QCoro::Task<QString> uploadInGroup(Upload upload, std::shared_ptr<Group> group);
    QCoro::Task<QString> store(Upload upload, std::shared_ptr<Job> job);

    RequestClient &m_client;
    JobBoard &m_board;
    QThreadPool m_threads;
};

} // namespace tindrel

#include "net/file_size.h"

#include <QCoroSignal>
#include <QNetworkAccessManager>
#include <QNetworkReply>

namespace tindrel
{

// Asked for as a download does, since a host may allow nothing else, and hung up on after the headers.
QCoro::Task<std::optional<qint64>> sizeOfFile(QUrl address, std::chrono::milliseconds patience)
{
    QNetworkAccessManager manager;
    QNetworkRequest request(address);
    request.setRawHeader("Accept-Encoding", "identity");
    const std::unique_ptr<QNetworkReply> reply(manager.get(request));
    const auto isThere = [&answer = *reply] {
        return answer.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt() == 200;
    };
    const auto hangUp = [&answer = *reply, isThere] {
        if (isThere()) // and not elsewhere
            answer.abort();
    };
    QObject::connect(reply.get(), &QNetworkReply::metaDataChanged, reply.get(), hangUp, Qt::QueuedConnection);
    co_await qCoro(reply.get(), &QNetworkReply::finished, patience);
    const QList<QByteArray> lengths = reply->rawHeader("Content-Length").split(','); // of redirects, too
    const qint64 size = lengths.last().trimmed().toLongLong();
    co_return isThere() && size > 0 ? std::optional(size) : std::nullopt;
}

} // namespace tindrel

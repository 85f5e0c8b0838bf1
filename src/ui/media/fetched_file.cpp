#include "ui/media/fetched_file.h"

#include "core/background.h"
#include "core/web_address.h"
#include "net/transfer.h"

namespace tindrel
{

FetchedFile::~FetchedFile()
{
    m_stop.request_stop();
}

void FetchedFile::setSource(const QUrl &source)
{
    if (m_source == source)
        return;
    m_source = source;
    emit sourceChanged();
    fetch();
}

void FetchedFile::fetch()
{
    m_stop.request_stop();
    m_stop = {};
    if (webAddress(m_source.toString())) {
        finish({}, {});
        launch(download(m_source), "FetchedFile");
    } else {
        finish(m_source, {});
    }
}

QCoro::Task<> FetchedFile::download(QUrl address)
{
    const std::stop_token stop = m_stop.get_token();
    const auto folder = std::make_shared<QTemporaryDir>();
    const QString path = folder->filePath("file");
    QString error;
    auto downloading = inBackground([=] { downloadFile(address, path, {.stop = stop}); });
    try {
        co_await alive(this, std::move(downloading));
    } catch (const Cancelled &) {
        throw;
    } catch (const Error &failure) {
        error = failure.message();
    }
    if (stop.stop_requested())
        co_return;
    m_folder = folder;
    finish(error.isEmpty() ? QUrl::fromLocalFile(path) : QUrl(), error);
}

void FetchedFile::finish(const QUrl &file, const QString &error)
{
    m_file = file;
    m_error = error;
    emit changed();
}

} // namespace tindrel

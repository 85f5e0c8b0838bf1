#include "ui/media/fetched_file.h"

#include "core/background.h"
#include "core/threads.h"
#include "core/web_address.h"
#include "store/media_file.h"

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
    if (m_isComplete)
        fetch();
}

void FetchedFile::componentComplete()
{
    m_isComplete = true;
    fetch();
}

void FetchedFile::fetch()
{
    m_stop.request_stop();
    m_stop = {};
    finish({});
    if (webAddress(m_source.toString())) {
        launch(download(m_source), "FetchedFile");
    } else if (m_source.scheme() == "qrc") {
        m_copy.reset(QTemporaryFile::createNativeFile(':' + m_source.path()));
        finish(QUrl::fromLocalFile(m_copy->fileName()));
    } else {
        finish(m_source);
    }
}

QCoro::Task<> FetchedFile::download(QUrl address)
{
    constexpr qint64 largestPreview = 100'000'000;
    constexpr qint64 largestFile = 2'000'000'000;
    const TransferControl control{.stop = m_stop.get_token(),
                                  .mostBytes = m_isPreview ? largestPreview : largestFile};
    const MediaKind kind = m_isFilm ? MediaKind::film : MediaKind::document;
    // Previews leave the line to the film that somebody has opened.
    QThreadPool &threads = m_isPreview ? threadsFor<FetchedFile, 3>() : threadsFor<FetchedFile, 32>();
    auto fetching = inBackground([=] { return fetchMedia(address, kind, control); }, &threads);
    QUrl file;
    QString error;
    bool offline = false;
    try {
        file = QUrl::fromLocalFile(co_await alive(this, std::move(fetching)));
    } catch (const Cancelled &) {
        throw;
    } catch (const Error &failure) {
        error = failure.message();
        offline = dynamic_cast<const Interrupted *>(&failure);
    }
    if (!control.stop.stop_requested())
        finish(file, error, offline);
}

void FetchedFile::finish(const QUrl &file, const QString &error, bool offline)
{
    m_file = file;
    m_error = error;
    m_offline = offline;
    emit changed();
}

} // namespace tindrel

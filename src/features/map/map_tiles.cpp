/*
 * Fetches the description of the tiles first, then the pictures in view, and keeps them decoded in
 * memory. want() is the hub: it remembers the tiles asked for, aborts requests for others and
 * starts those still missing. A finished request leads to take(), which files the tile as an
 * image, as failed or as absent. Until the description has come, want() just remembers, and the
 * arrival calls it again.
 */
#include "features/map/map_tiles.h"

#include "core/endpoints.h"
#include "core/paths.h"
#include "core/web_address.h"
#include "net/request_error.h"
#include "net/web_cache.h"

#include <QBuffer>
#include <QImageReader>
#include <QTextDocumentFragment>

namespace tindrel
{

namespace
{

constexpr qint64 cacheSize = 200 * 1024 * 1024;
constexpr int mostPixels = 1024; // on a side; whatever is larger is no tile
constexpr auto unreadable = "The answer of the map's service could not be read.";

QImage readTile(QNetworkReply &reply)
{
    QImageReader reader(&reply);
    const QSize size = reader.size();
    // The size is known before the pixels are decoded. A null image stands for "too large" as well
    // as for "unreadable", and take() counts both as a failure.
    if (size.width() > mostPixels || size.height() > mostPixels)
        return {};
    return reader.read();
}

RequestError failureOf(const QNetworkReply &reply)
{
    // Without an HTTP status the attribute converts to 0, which means that no answer came.
    const int status = reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    return status > 0 ? RequestError::refused(status) : RequestError::unanswered(reply.error());
}

} // namespace

MapTiles::MapTiles(QUrl source, const QString &cacheFolder, QObject *parent)
    : QObject(parent)
    , m_source(std::move(source))
{
    m_network.setCache(new WebCache(cacheFolder, cacheSize, this));
}

MapTiles::~MapTiles() = default;

MapTiles *MapTiles::create(QQmlEngine *, QJSEngine *)
{
    return new MapTiles(Endpoints::current().map, paths::cache() + "/map");
}

QString MapTiles::attribution() const
{
    const QString html = m_set ? m_set->attribution.value_or(QString()) : QString();
    return QTextDocumentFragment::fromHtml(html).toPlainText();
}

void MapTiles::want(const std::set<MapTile> &tiles)
{
    m_wanted = tiles;
    // abort() can emit finished at once, and take() then erases from m_running, so the loop needs
    // a copy. m_wanted is set before it, so that take() sees that these tiles are no longer
    // wanted.
    const auto running = m_running;
    for (const auto &[tile, reply] : running) {
        if (!tiles.contains(tile))
            reply->abort();
    }
    if (!m_set) {
        loadSet();
        return;
    }
    // A failed tile that leaves the view is forgotten, and so is asked for again when it comes
    // back.
    std::erase_if(m_failed, [&](const MapTile &tile) { return !tiles.contains(tile); });
    for (const MapTile &tile : tiles) {
        if (!m_images.contains(tile) && !m_running.contains(tile) && !m_failed.contains(tile) &&
            !m_absent.contains(tile))
            load(tile);
    }
    forgetSolvedProblem();
}

void MapTiles::retry()
{
    // While m_wanted is empty, take() drops the aborted replies silently instead of filing them as
    // failed.
    const std::set<MapTile> wanted = std::exchange(m_wanted, {});
    const auto running = m_running;
    for (const auto &[tile, reply] : running)
        reply->abort(); // asked again with the others: it may be about to fail as they did
    m_failed.clear();
    want(wanted);
}

QNetworkReply *MapTiles::get(const QUrl &address)
{
    constexpr int patience = 30'000; // milliseconds
    QNetworkRequest request(address);
    request.setAttribute(QNetworkRequest::CacheLoadControlAttribute, QNetworkRequest::PreferCache);
    request.setTransferTimeout(patience);
    return m_network.get(request);
}

void MapTiles::setProblem(const QString &problem)
{
    if (std::exchange(m_problem, problem) != problem)
        emit problemChanged();
}

// An old problem stands until everything in view has come.
void MapTiles::forgetSolvedProblem()
{
    if (m_running.empty() && m_failed.empty())
        setProblem({});
}

void MapTiles::loadSet()
{
    if (m_setReply)
        return;
    m_setReply = get(m_source);
    connect(m_setReply, &QNetworkReply::finished, this, [this] {
        QNetworkReply *reply = std::exchange(m_setReply, nullptr);
        reply->deleteLater();
        if (reply->error() != QNetworkReply::NoError) {
            qWarning().noquote() << "[Map] No tiles:" << reply->errorString();
            setProblem(failureOf(*reply).message());
            return;
        }
        try {
            m_set = fromJson<TileSet>(reply->readAll());
        } catch (const CodingError &error) {
            qWarning().noquote() << "[Map] Unreadable description of the tiles:" << error.message();
            setProblem(unreadable);
            return;
        }
        // Goes first, since a listener may call want() with other tiles now that the zoom levels
        // are known; m_wanted is read after that.
        emit described();
        want(std::set(m_wanted));
    });
}

void MapTiles::load(const MapTile &tile)
{
    const auto address = webAddress(m_set->tiles.value(0)
                                        .replace("{z}", QString::number(tile.zoom))
                                        .replace("{x}", QString::number(tile.x))
                                        .replace("{y}", QString::number(tile.y)));
    if (!address) {
        m_failed.insert(tile);
        setProblem(unreadable);
        return;
    }
    QNetworkReply *reply = get(*address);
    m_running.emplace(tile, reply);
    connect(reply, &QNetworkReply::finished, this, [this, tile, reply] { take(tile, *reply); });
}

void MapTiles::take(const MapTile &tile, QNetworkReply &reply)
{
    m_running.erase(tile);
    reply.deleteLater();
    // A timeout ends with the same error as abort(), so the error alone does not decide: a tile
    // still wanted goes on and counts as failed.
    if (reply.error() == QNetworkReply::OperationCanceledError && !m_wanted.contains(tile))
        return;
    // This is an answer, not a failure: it raises no problem, and retry() does not ask again.
    if (reply.error() == QNetworkReply::ContentNotFoundError) {
        m_absent.insert(tile);
    } else if (reply.error() != QNetworkReply::NoError) {
        m_failed.insert(tile);
        setProblem(failureOf(reply).message());
    } else if (const QImage picture = readTile(reply); picture.isNull()) {
        m_failed.insert(tile);
        setProblem(unreadable);
    } else {
        // The cache owns the image and may delete older ones on insertion, so a pointer from
        // find() must not be kept.
        m_images.insert(tile, new QImage(picture));
        emit arrived();
    }
    forgetSolvedProblem();
}

} // namespace tindrel

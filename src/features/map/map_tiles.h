#pragma once

#include "core/record.h"

#include <QCache>
#include <QImage>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QQmlEngine>
#include <set>

namespace tindrel
{

// A square picture of a part of the world, which has 2^zoom of them in each direction.
struct MapTile {
    int zoom = 0;
    int x = 0;
    int y = 0;

    auto operator<=>(const MapTile &) const = default;
    MapTile above(int levels) const { return {zoom - levels, x >> levels, y >> levels}; }
    friend size_t qHash(const MapTile &tile, size_t seed) noexcept
    {
        return qHashMulti(seed, tile.zoom, tile.x, tile.y);
    }
};

// Describes a source of tiles: a TileJSON document.
struct TileSet {
    QList<QString> tiles; // addresses with {z}, {x} and {y}
    OrDefault<int> minzoom{0};
    OrDefault<int> maxzoom{22};
    std::optional<QString> attribution; // may be HTML

    bool operator==(const TileSet &) const = default;
};
BOOST_DESCRIBE_STRUCT(TileSet, (), (tiles, minzoom, maxzoom, attribution))

// The tiles of the map, kept on this machine once they have come.
class MapTiles : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString attribution READ attribution NOTIFY described)
    Q_PROPERTY(QString problem READ problem NOTIFY problemChanged) // why pictures are missing, or nothing

public:
    static constexpr int tileSize = 256;

    MapTiles(QUrl source, const QString &cacheFolder, QObject *parent = nullptr);
    ~MapTiles() override;
    static MapTiles *create(QQmlEngine *engine, QJSEngine *);

    const QImage *find(const MapTile &tile) const { return m_images.object(tile); }
    void want(const std::set<MapTile> &tiles); // and no longer any others
    Q_INVOKABLE void retry();                  // what did not come

    int lowestZoom() const { return m_set ? m_set->minzoom.value : 0; }
    int highestZoom() const { return m_set ? m_set->maxzoom.value : 22; }
    QString attribution() const;
    const QString &problem() const { return m_problem; }

signals:
    void described();
    void problemChanged();
    void arrived();

private:
    void loadSet();
    void load(const MapTile &tile);
    void take(const MapTile &tile, QNetworkReply &reply);
    QNetworkReply *get(const QUrl &address);
    void setProblem(const QString &problem);
    void forgetSolvedProblem();

    QUrl m_source;
    QNetworkAccessManager m_network;
    QNetworkReply *m_setReply = nullptr;
    std::optional<TileSet> m_set;
    std::set<MapTile> m_wanted;
    std::map<MapTile, QNetworkReply *> m_running;
    std::set<MapTile> m_failed; // of those in view
    std::set<MapTile> m_absent; // the source has no picture of them
    QString m_problem;
    QCache<MapTile, QImage> m_images{400}; // 100 MB
};

} // namespace tindrel

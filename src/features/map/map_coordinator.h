#pragma once

#include "core/latest.h"
#include "features/map/tile_map.h"
#include "net/request_client.h"
#include "records/point_of_interest.h"
#include "services/loading.h"
#include "services/record_list.h"

namespace tindrel
{

// Follows the map and asks which places lie in view: at first, when the map has come to rest after a move,
// and now and then during a long one. The newest question counts.
class MapCoordinator : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(tindrel::TileMap *map READ map WRITE setMap REQUIRED)
    Q_PROPERTY(tindrel::RecordModel *markers READ markers CONSTANT)
    Q_PROPERTY(tindrel::Loading *loading READ loading CONSTANT)

public:
    explicit MapCoordinator(QObject *parent = nullptr);

    TileMap *map() const { return m_map; }
    void setMap(TileMap *map);
    RecordModel *markers() { return &m_searchResults; }
    Loading *loading() { return &m_loading; }
    const QList<PointOfInterest> &searchResults() const { return m_searchResults.items(); }

    void searchPointsOfInterest();

signals:
    void gotSearch(const QString &results); // the names of the places

private:
    void followRegion();
    void handleSearchResponse(const QList<PointOfInterest> &places);

    QPointer<TileMap> m_map;
    RequestClient m_client; // of its own: no session's token leaves with it
    Loading m_loading;
    Debounce m_rest;
    RecordList<PointOfInterest> m_searchResults;
    bool m_startingUp = true;
    int m_searchIncrement = 0; // changes of the region since one of them started a search
};

} // namespace tindrel

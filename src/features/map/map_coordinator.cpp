#include "features/map/map_coordinator.h"

#include "core/endpoints.h"
#include "core/mercator.h"

namespace tindrel
{

using namespace std::chrono_literals;

void MapMarkers::show(const QList<PointOfInterest> &places)
{
    for (int row = rowCount() - 1; row >= 0; --row) {
        if (places.contains(m_places[row]))
            continue;
        beginRemoveRows({}, row, row);
        m_places.removeAt(row);
        endRemoveRows();
    }
    QList<PointOfInterest> added;
    std::ranges::copy_if(places, std::back_inserter(added),
                         [this](const PointOfInterest &place) { return !m_places.contains(place); });
    if (added.isEmpty())
        return;
    beginInsertRows({}, rowCount(), rowCount() + int(added.size()) - 1);
    m_places += added;
    endInsertRows();
}

QVariant MapMarkers::data(const QModelIndex &index, int role) const
{
    const PointOfInterest &place = m_places.at(index.row());
    switch (role) {
    case TitleRole:
        return place.name.value_or(QString());
    case SymbolRole:
        return PointOfInterestCategory::named(place.category).icon;
    case WorldXRole:
        return mercator::xOf(place.coordinates.longitude);
    case WorldYRole:
        return mercator::yOf(place.coordinates.latitude);
    }
    return {};
}

QHash<int, QByteArray> MapMarkers::roleNames() const
{
    return {{TitleRole, "title"}, {SymbolRole, "symbol"}, {WorldXRole, "worldX"}, {WorldYRole, "worldY"}};
}

MapCoordinator::MapCoordinator(QObject *parent)
    : QObject(parent)
    , m_client(Endpoints::current().places)
    , m_rest(400ms)
{
    connect(&m_loading, &Loading::wanted, this, &MapCoordinator::searchPointsOfInterest);
    QTimer::singleShot(200ms, this, [this] { m_startingUp = false; });
}

void MapCoordinator::setMap(TileMap *map)
{
    m_map = map;
    connect(map, &TileMap::regionChanged, this, &MapCoordinator::followRegion);
    m_loading.load();
}

void MapCoordinator::followRegion()
{
    constexpr int changesPerSearch = 200;
    if (m_startingUp) {
        m_loading.load(); // the first question waited for a region
        return;
    }
    m_rest.run([this] { searchPointsOfInterest(); });
    m_searchIncrement = (m_searchIncrement + 1) % changesPerSearch;
    if (m_searchIncrement == 0)
        searchPointsOfInterest();
}

void MapCoordinator::searchPointsOfInterest()
{
    constexpr double metresPerDegree = 111'000;
    if (!m_map || m_map->width() <= 0)
        return; // its size comes soon, and with it a region
    const MapRegion region = m_map->region();
    const Request question =
        Request::get(Endpoints::current().places.path())
            .query("latitude", QString::number(region.center.latitude, 'f', 6))
            .query("longitude", QString::number(region.center.longitude, 'f', 6))
            .query("radius", QString::number(std::round(region.latitudeSpan * metresPerDegree), 'f', 0))
            .query("categories", PointOfInterestCategory::searchCategories().join(','));
    m_loading.run(m_client.request<TolerantList<PointOfInterest>>(question),
                  [this](const TolerantList<PointOfInterest> &places) { handleSearchResponse(places); });
}

void MapCoordinator::handleSearchResponse(const QList<PointOfInterest> &places)
{
    m_searchResults = places;
    m_markers.show(places);
    QStringList names;
    for (const PointOfInterest &place : places)
        names.append(place.name.value_or(QString()));
    emit gotSearch(names.join(", "));
}

} // namespace tindrel

#include "features/map/map_coordinator.h"

#include "core/endpoints.h"
#include "core/mercator.h"

namespace tindrel
{

using namespace std::chrono_literals;

static QList<RecordList<PointOfInterest>::Computed> markerRoles()
{
    return {
        {"title", [](const PointOfInterest &place) { return place.name.value_or(QString()); }},
        {"symbol",
         [](const PointOfInterest &place) { return PointOfInterestCategory::named(place.category).icon; }},
        {"worldX", [](const PointOfInterest &place) { return mercator::xOf(place.coordinates.longitude); }},
        {"worldY", [](const PointOfInterest &place) { return mercator::yOf(place.coordinates.latitude); }},
    };
}

MapCoordinator::MapCoordinator(QObject *parent)
    : QObject(parent)
    , m_client(Endpoints::current().places)
    , m_rest(400ms)
    , m_searchResults(markerRoles())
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
    m_searchResults.show(places);
    QStringList names;
    for (const PointOfInterest &place : places)
        names.append(place.name.value_or(QString()));
    emit gotSearch(names.join(", "));
}

} // namespace tindrel

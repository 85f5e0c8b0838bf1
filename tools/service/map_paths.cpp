/*
 * Serves the map of the island: a description of the tile source, the tiles themselves, and the
 * places around a point. Tiles are drawn anew for each request and may be cached by the client for
 * a day. Description and tiles share the highest zoom, so what is announced is also what is
 * answered.
 */
#include "service/island.h"
#include "service/paths.h"

#include <QBuffer>
#include <cmath>
#include <numbers>

namespace tindrel::service
{
namespace
{

constexpr int highestZoom = 17;
const std::pair<QByteArray, QByteArray> keptForADay{"Cache-Control", "max-age=86400"};

Response tile(const Request &request)
{
    const QStringList &numbers = request.arguments;
    const int zoom = numberFrom(numbers.value(0));
    const int x = numberFrom(numbers.value(1));
    // The last part comes as "5.jpg"; only what stands before the dot counts.
    const int y = numberFrom(numbers.value(2).section('.', 0, 0));
    // At zoom 3 the tiles go from 0 to 7: 7 >> 3 is 0, but 8 >> 3 is 1 and beyond the edge. The
    // zoom is tested first, which keeps the shift within the width of an int.
    if (zoom > highestZoom || std::max(x, y) >> zoom > 0)
        return Response::refuse(404, "The world ends here");
    QByteArray bytes;
    QBuffer buffer(&bytes);
    island::satellitePicture(zoom, x, y).save(&buffer, "jpg", 88);
    return {200, bytes, "image/jpeg", {keptForADay}};
}

// In metres, on a round earth.
double distance(const Coordinates &a, const Coordinates &b)
{
    // The haversine formula, which stays exact for points close together. One degree of latitude
    // comes to about 111 km.
    constexpr double earth = 6'371'000, radian = std::numbers::pi / 180;
    const double north = std::sin((a.latitude - b.latitude) * radian / 2);
    const double east = std::sin((a.longitude - b.longitude) * radian / 2);
    const double chord =
        north * north + std::cos(a.latitude * radian) * std::cos(b.latitude * radian) * east * east;
    return 2 * earth * std::asin(std::sqrt(chord));
}

// Throws when the value is absent or no number. "nan" and "inf" are turned away as well, since
// they parse as doubles but make comparisons of distance meaningless.
double number(const Request &request, const QString &name)
{
    bool isNumber = false;
    const double value = request.query.queryItemValue(name).toDouble(&isNumber);
    if (!isNumber || !std::isfinite(value))
        throw Error(name + " is no number");
    return value;
}

Response placesAround(const Request &request)
{
    const Coordinates center{number(request, "longitude"), number(request, "latitude")};
    const double radius = number(request, "radius");
    // Names are compared whole, and an empty list matches no place. What is found keeps the order
    // of places(), not that of distance.
    const QStringList categories = request.query.queryItemValue("categories", QUrl::FullyDecoded).split(',');
    QList<PointOfInterest> found;
    for (const PointOfInterest &place : island::places()) {
        if (categories.contains(place.category) && distance(center, place.coordinates) <= radius)
            found.append(place);
    }
    return Response::json(found);
}

} // namespace

void addMapPaths(Service &service)
{
    service.on(
        "GET", "/map/satellite.json",
        [&service](const Request &) {
            // Built at each request, because the origin holds the port, and paths are added before
            // the service listens. The client fills in {z}, {x} and {y}.
            const QJsonObject source{
                {"tilejson", "3.0.0"},
                {"tiles", QJsonArray{service.origin() + "/map/{z}/{x}/{y}.jpg"}},
                {"minzoom", 0},
                {"maxzoom", highestZoom},
                {"attribution", "&copy; The cartographers of an island that isn't there"}};
            return Response{200, jsonText(source), "application/json", {keptForADay}};
        },
        Access::everyone);
    service.on("GET", "/map/*/*/*", tile, Access::everyone);
    service.on("GET", "/map/places", placesAround, Access::everyone);
}

} // namespace tindrel::service

#include "records/point_of_interest.h"

#include <algorithm>

namespace tindrel
{

const QList<PointOfInterestCategory> &PointOfInterestCategory::allCases()
{
    static const QList<PointOfInterestCategory> cases{
        {"amusementPark", "Amusement Parks", "amusementPark", true},
        {"bakery", "Bakeries", "bakery", true},
        {"bank", "Banks", "bank", false},
        {"beach", "Beaches", "beach", true},
        {"brewery", "Breweries", "brewery", true},
        {"cafe", "Cafes", "cafe", true},
        {"campground", "Campgrounds", "campground", true},
        {"fitnessCenter", "Gyms", "fitnessCenter", false},
        {"foodMarket", "Grocery Stores", "foodMarket", true},
        {"gasStation", "Gas Stations", "gasStation", false},
        {"evCharger", "EV Chargers", "evCharger", false},
        {"hotel", "Hotels", "hotel", false},
        {"marina", "Marinas", "marina", true},
        {"museum", "Museum", "museum", true},
        {"nationalPark", "National Parks", "nationalPark", true},
        {"nightlife", "Nightlife", "nightlife", true},
        {"park", "Parks", "park", true},
        {"restaurant", "Restaurants", "restaurant", true},
        {"store", "Stores", "store", false},
    };
    return cases;
}

QStringList PointOfInterestCategory::searchCategories()
{
    QStringList names;
    for (const PointOfInterestCategory &category : allCases()) {
        if (category.isSearched)
            names.append(category.name);
    }
    return names;
}

PointOfInterestCategory PointOfInterestCategory::named(const QString &name)
{
    const auto &cases = allCases();
    const auto found = std::ranges::find(cases, name, &PointOfInterestCategory::name);
    return found == cases.end() ? PointOfInterestCategory{name, "Places", "circle", false} : *found;
}

} // namespace tindrel

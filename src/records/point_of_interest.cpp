/*
 * Keeps the fixed table of place categories and answers questions from it. The list of searched
 * names and the lookup by name both go through the same table, so a new category is one new row. A
 * lookup never fails, because an unknown name gets a plain category made for it.
 */
#include "records/point_of_interest.h"

#include <algorithm>

namespace tindrel
{

const QList<PointOfInterestCategory> &PointOfInterestCategory::allCases()
{
    // Built once, on the first call, and kept until the program ends, so the returned reference
    // stays valid for callers. The order of the rows is also the order of the searched names.
    static const QList<PointOfInterestCategory> cases{
        {.name = "amusementPark",
         .displayName = "Amusement Parks",
         .icon = "amusementPark",
         .isSearched = true},
        {.name = "bakery", .displayName = "Bakeries", .icon = "bakery", .isSearched = true},
        {.name = "bank", .displayName = "Banks", .icon = "bank", .isSearched = false},
        {.name = "beach", .displayName = "Beaches", .icon = "beach", .isSearched = true},
        {.name = "brewery", .displayName = "Breweries", .icon = "brewery", .isSearched = true},
        {.name = "cafe", .displayName = "Cafes", .icon = "cafe", .isSearched = true},
        {.name = "campground", .displayName = "Campgrounds", .icon = "campground", .isSearched = true},
        {.name = "fitnessCenter", .displayName = "Gyms", .icon = "fitnessCenter", .isSearched = false},
        {.name = "foodMarket", .displayName = "Grocery Stores", .icon = "foodMarket", .isSearched = true},
        {.name = "gasStation", .displayName = "Gas Stations", .icon = "gasStation", .isSearched = false},
        {.name = "evCharger", .displayName = "EV Chargers", .icon = "evCharger", .isSearched = false},
        {.name = "hotel", .displayName = "Hotels", .icon = "hotel", .isSearched = false},
        {.name = "marina", .displayName = "Marinas", .icon = "marina", .isSearched = true},
        {.name = "museum", .displayName = "Museum", .icon = "museum", .isSearched = true},
        {.name = "nationalPark", .displayName = "National Parks", .icon = "nationalPark", .isSearched = true},
        {.name = "nightlife", .displayName = "Nightlife", .icon = "nightlife", .isSearched = true},
        {.name = "park", .displayName = "Parks", .icon = "park", .isSearched = true},
        {.name = "restaurant", .displayName = "Restaurants", .icon = "restaurant", .isSearched = true},
        {.name = "store", .displayName = "Stores", .icon = "store", .isSearched = false},
    };
    return cases;
}

// Filters the table by its flag on each call: bank is skipped, so the result begins with
// amusementPark, bakery, beach.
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
    // Compares the internal name exactly, with case: "cafe" is found, while "Cafe" or the display
    // name "Cafes" is not.
    const auto found = std::ranges::find(cases, name, &PointOfInterestCategory::name);
    if (found != cases.end())
        return *found;
    // Keeps the name that was asked for, so the caller can still tell unknown categories apart.
    // The record is not added to the table and hence never shows up in searchCategories.
    return {.name = name, .displayName = "Places", .icon = "circle", .isSearched = false};
}

} // namespace tindrel

#pragma once

#include "records/coordinates.h"

namespace tindrel
{

// A place on the map.
struct PointOfInterest {
    std::optional<QString> name;
    QString category; // "cafe", see below
    Coordinates coordinates;

    // The service gives none, but a place stays where it is.
    std::pair<double, double> id() const { return {coordinates.longitude, coordinates.latitude}; }
    bool operator==(const PointOfInterest &) const = default;
};
BOOST_DESCRIBE_STRUCT(PointOfInterest, (), (name, category, coordinates))

struct PointOfInterestCategory {
    QString name;        // in routes and questions
    QString displayName; // of several such places
    QString icon;        // a symbol
    bool isSearched;     // the map shows places to eat and to spend time at

    static const QList<PointOfInterestCategory> &allCases();
    static QStringList searchCategories();
    static PointOfInterestCategory named(const QString &name); // a plain one for any other name
};

} // namespace tindrel

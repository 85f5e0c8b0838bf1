#pragma once

#include "core/record.h"

namespace tindrel
{

struct Coordinates {
    double longitude = 0;
    double latitude = 0;

    bool operator==(const Coordinates &) const = default;

    // From and to a list with the longitude first.
    static Coordinates initFromArray(const QList<double> &numbers);
    QList<double> array() const { return {longitude, latitude}; }
};
BOOST_DESCRIBE_STRUCT(Coordinates, (), (longitude, latitude))

} // namespace tindrel

/*
 * Builds coordinates from a list of numbers, longitude first.
 */
#include "records/coordinates.h"

namespace tindrel
{

Coordinates Coordinates::initFromArray(const QList<double> &numbers)
{
    if (numbers.size() < 2)
        throw Error("Longitude and Latitude not provided within array.");
    // Numbers after the second are ignored.
    return {numbers[0], numbers[1]};
}

} // namespace tindrel

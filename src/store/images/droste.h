#pragma once

#include "core/record_geometry.h"

#include <QImage>

namespace tindrel
{

// A picture that contains itself, in the rectangle between the two inset points.
struct Droste {
    QPointF insetPoint0; // in pixels from the lower left corner
    QPointF insetPoint1;
    double strands = 1;     // how many sizes further in one turn around the middle leads; 0 is no spiral
    double periodicity = 1; // how often the picture appears around the middle
    double rotation = 0;    // in radians
    double zoom = 1;

    bool operator==(const Droste &) const = default;

    // Without a rectangle inside the picture there is nothing to repeat: the picture itself.
    QImage apply(const QImage &image) const;
};
BOOST_DESCRIBE_STRUCT(Droste, (), (insetPoint0, insetPoint1, strands, periodicity, rotation, zoom))

} // namespace tindrel

/*
 * Measures how far a point lies from the edge of simple shapes, in the units of the point. A
 * caller working in relative() coordinates has to multiply the result by the scale to get back to
 * the sheet.
 */
#include "shapes.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace tindrel::drawings
{

float disc(Point p, Point middle, float radius)
{
    return std::hypot(p.x - middle.x, p.y - middle.y) - radius;
}

// Takes the greatest signed distance to the lines through the sides: 0.2 under a top side that
// runs to the right, that side gives -0.2. Beyond a corner the result can be less than the true
// distance.
float polygon(Point p, std::initializer_list<Point> corners)
{
    float farthest = -1e9F;
    const auto *previous = corners.end() - 1;
    for (const auto &corner : corners) {
        const float dx = corner.x - previous->x;
        const float dy = corner.y - previous->y;
        const float side = (p.x - previous->x) * dy - (p.y - previous->y) * dx;
        farthest = std::max(farthest, side / std::hypot(dx, dy));
        previous = &corner;
    }
    return farthest;
}

float line(Point p, Point from, Point to, float width)
{
    return wedge(p, from, to, width, width);
}

float wedge(Point p, Point from, Point to, float width, float endWidth)
{
    const float dx = to.x - from.x;
    const float dy = to.y - from.y;
    // Clamping rounds the ends. `from` and `to` must differ, or this divides by zero.
    const float along = clamp01(((p.x - from.x) * dx + (p.y - from.y) * dy) / (dx * dx + dy * dy));
    return std::hypot(p.x - from.x - along * dx, p.y - from.y - along * dy) -
           lerp(width, endWidth, along) / 2;
}

float bird(Point p, Point middle, float span)
{
    const float x = std::abs(p.x - middle.x) / span;
    if (x > 0.5F) {
        return 1;
    }
    // Negative is upwards: the wing is highest a little before x = 0.3 and sinks again towards the
    // tip.
    const float wing = -0.34F * std::sin(x * 5.2F) * (1 - 0.6F * x);
    const float thickness = 0.055F * (1 - 1.8F * x) + 0.012F;
    return (std::abs((p.y - middle.y) / span - wing) - thickness) * span * 0.75F;
}

Point relative(Point p, Point origin, float scale)
{
    return {(p.x - origin.x) / scale, (p.y - origin.y) / scale};
}

} // namespace tindrel::drawings

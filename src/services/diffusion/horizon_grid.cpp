#include "services/diffusion/horizon_grid.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace tindrel
{

// How dark the lines between the squares are at this place, where a pixel covers `extent`. The eye is above
// the middle of a square.
static double line(double place, double extent)
{
    const double distance = 0.5 - std::abs(place - std::round(place));
    const double width = std::max(extent, 0.02);
    const double fading = std::clamp(0.5 / width - 1, 0.0, 1.0); // lines that would touch are left out
    return std::clamp(1.5 - distance / width, 0.0, 1.0) * fading;
}

QImage horizonGrid()
{
    constexpr int width = 1024;
    constexpr int height = 512;
    constexpr double radiansPerPixel = std::numbers::pi / height;
    QImage grid(width, height, QImage::Format_Grayscale8);
    for (int y = 0; y < height; ++y) {
        uchar *const row = grid.scanLine(y);
        const double angle = std::abs(y + 0.5 - height / 2.0) * radiansPerPixel; // from the horizon
        const double away = 1 / std::tan(angle); // along the floor, at eye height 1
        const double extent = radiansPerPixel * std::max(away, 1 + away * away);
        for (int x = 0; x < width; ++x) {
            const double direction = (x + 0.5) * radiansPerPixel;
            const double dark =
                std::max(line(away * std::cos(direction), extent), line(away * std::sin(direction), extent));
            row[x] = uchar(255 * (1 - dark));
        }
        if (y == height / 2)
            std::fill_n(row, width, uchar(0));
    }
    return grid;
}

} // namespace tindrel

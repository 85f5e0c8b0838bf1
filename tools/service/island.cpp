/*
 * Makes an island out of arithmetic alone, with no stored map. Hashed grid points are blended into
 * hills, hills are piled into relief, and relief bends the coast and raises the mountains of one
 * height function. Pictures colour and shade that height pixel by pixel; places are points drawn
 * by the same hash and kept where their height suits them. Nothing is random: the same point gives
 * the same height at every start, so pictures of one zoom join at their edges.
 */
#include "service/island.h"

#include "core/mercator.h"

#include <QColor>
#include <array>
#include <vector>

namespace tindrel::service::island
{

namespace
{

// The world is 1 wide and 0.5 is its middle meridian, so 111.891 degrees to the west is 0.5 -
// 0.3108 = 0.1892.
constexpr double middleX = 0.5 - 111.891 / 360;
const double middleY = mercator::yOf(40.7608);
constexpr double radius = 0.42 / 360; // of the island, in the square of the world

// A fixed value from 0 to 1 for each grid point, both ends included. The sums are unsigned, so
// overflow wraps and negative columns and rows work too.
double valueAt(qint64 x, qint64 y)
{
    quint64 bits = quint64(x) * 0x9E3779B97F4A7C15ULL ^ quint64(y) * 0xC2B2AE3D27D4EB4FULL;
    bits = (bits ^ (bits >> 29)) * 0xBF58476D1CE4E5B9ULL;
    return double((bits ^ (bits >> 32)) & 0xFFFFFF) / 0xFFFFFF;
}

// Keeps 0 and 1 where they are but is level at both, so that neighbouring squares of the grid meet
// without a crease; 0.25 becomes 0.156.
double eased(double t)
{
    return t * t * (3 - 2 * t);
}

// Smooth hills of about 1 across, between 0 and 1.
double hills(double x, double y)
{
    const double left = std::floor(x), top = std::floor(y);
    const auto column = qint64(left), row = qint64(top);
    const double right = eased(x - left), down = eased(y - top);
    const double above = std::lerp(valueAt(column, row), valueAt(column + 1, row), right);
    const double below = std::lerp(valueAt(column, row + 1), valueAt(column + 1, row + 1), right);
    return std::lerp(above, below, down);
}

// Hills on hills, each half as wide as those below and less than half as high.
double relief(double x, double y, int steps)
{
    // The shares are 0.5, 0.235, 0.110 and so on, so the sum stays below 0.5 / (1 - 0.47), about
    // 0.94, however many steps there are.
    double sum = 0, share = 0.5;
    for (int step = 0; step < steps; ++step, share *= 0.47) {
        sum += share * hills(x, y);
        // Turned, or the grid would show.
        const double turned = 1.6 * x + 1.2 * y + 5.3;
        // This still needs the old x, which is why the new one waits in a variable. The factors
        // 1.6 and 1.2 make a length of 2: each step turns the plane by some 37 degrees and halves
        // the width of the hills.
        y = 1.6 * y - 1.2 * x + 1.7;
        x = turned;
    }
    return sum;
}

double height(double x, double y, int steps)
{
    // From here on the island's radius is the unit, and the middle is 0, 0.
    const double east = (x - middleX) / radius, south = (y - middleY) / radius;
    // Always four steps, whatever the zoom, so the broad shape of the coast is the same in each
    // picture.
    const double bay = relief(east * 1.3 + 40, south * 1.3 + 40, 4) - 0.5;
    const double distance = std::hypot(east * 0.8, south * 1.15) + bay * 1.3;
    const double land = 0.75 - distance; // falls towards the coast
    const double mountains = relief(east * 3 + 7, south * 3 + 7, steps) - 0.5;
    // Mountains count little at the coast, 0.12, and reach their full 0.95 once land is a third or
    // more. Without this, peaks would stand in the surf.
    const double rise = std::clamp(land * 3, 0.0, 1.0);
    return land * (land < 0 ? 1 : 0.62) + mountains * std::lerp(0.12, 0.95, rise);
}

// One stop of the colour scale, with red, green and blue up to 255. The stops must be sorted by
// height, as colorAt searches them by halves.
struct Shade {
    double height;
    std::array<double, 3> color;
};

// From the deep sea to the snow.
constexpr Shade shades[] = {
    {-1.20, {9, 24, 54}},     {-0.35, {13, 42, 78}},    {-0.08, {24, 84, 112}},   {-0.012, {70, 148, 152}},
    {0.000, {196, 184, 146}}, {0.012, {178, 168, 122}}, {0.030, {96, 118, 66}},   {0.140, {58, 88, 46}},
    {0.270, {74, 92, 54}},    {0.400, {122, 112, 82}},  {0.530, {128, 120, 112}}, {0.640, {232, 236, 240}},
    {2.000, {250, 252, 255}},
};

std::array<double, 3> colorAt(double height)
{
    // Finds the first stop that is higher. A height of 0.335 lies halfway between 0.270 and 0.400
    // and gets 98, 102, 68; heights beyond either end take the colour of that end.
    const auto *above = std::ranges::upper_bound(shades, height, {}, &Shade::height);
    if (above == std::begin(shades) || above == std::end(shades))
        return above == std::begin(shades) ? shades[0].color : std::prev(above)->color;
    const auto &[low, lowColor] = *std::prev(above);
    const double share = (height - low) / (above->height - low);
    std::array<double, 3> color{};
    for (size_t part = 0; part < color.size(); ++part)
        color[part] = std::lerp(lowColor[part], above->color[part], share);
    return color;
}

} // namespace

// Nine steps, as in a picture of zoom 12, so the height of a place doesn't depend on how closely
// one looks.
double heightAt(double x, double y)
{
    return height(x, y, 9);
}

QImage satellitePicture(int zoom, int tileX, int tileY)
{
    constexpr int side = 256;
    const double pixel = std::exp2(-zoom) / side;
    const int steps = std::clamp(zoom - 3, 3, 12); // no hills smaller than a pixel
    const auto heightOf = [&](int x, int y) {
        return height((double(tileX) * side + x) * pixel, (double(tileY) * side + y) * pixel, steps);
    };

    QImage picture(side, side, QImage::Format_RGB32);
    std::vector<double> above(side + 1), line(side + 1);
    // The row north of the picture: with it the first row is shaded like the others, and no seam
    // shows between tiles.
    for (int x = 0; x <= side; ++x)
        above[size_t(x)] = heightOf(x, -1);
    for (int y = 0; y < side; ++y) {
        auto *pixels = reinterpret_cast<QRgb *>(picture.scanLine(y));
        // Holds the point west of the picture until the first pixel has used it and puts its own
        // height there.
        line[0] = heightOf(-1, y);
        for (int x = 0; x < side; ++x) {
            const double here = heightOf(x, y);
            const double before = x == 0 ? line[0] : line[size_t(x) - 1];
            // The sun stands in the north-west.
            const double slope = (2 * here - before - above[size_t(x)]) * radius / pixel;
            // However steep the ground, light stays between about 0.43 and 1.57; a slope of 1
            // gives 1.24. The sea lies flat.
            const double light = here < 0 ? 1 : 1 + slope * 0.4 / (1 + std::abs(slope) * 0.7);
            const auto [red, green, blue] = colorAt(here);
            const auto lit = [light](double part) { return int(std::min(255.0, part * light)); };
            pixels[x] = qRgb(lit(red), lit(green), lit(blue));
            line[size_t(x)] = here;
        }
        std::swap(above, line);
    }
    return picture;
}

const QList<PointOfInterest> &places()
{
    struct Kind {
        const char *category;
        const char *noun;
        double lowest, highest; // above the sea
    };
    constexpr Kind kinds[] = {
        {"amusementPark", "Wheel Gardens", 0.02, 0.2},
        {"bakery", "Bakery", 0.02, 0.25},
        {"beach", "Beach", 0.000, 0.010},
        {"brewery", "Brewery", 0.03, 0.3},
        {"cafe", "Coffee House", 0.02, 0.25},
        {"campground", "Camp", 0.2, 0.45},
        {"foodMarket", "Market", 0.02, 0.2},
        {"marina", "Marina", 0.000, 0.010},
        {"museum", "Museum", 0.02, 0.25},
        {"nationalPark", "Wilderness", 0.35, 0.6},
        {"nightlife", "Night Club", 0.02, 0.2},
        {"park", "Park", 0.02, 0.3},
        {"restaurant", "Kitchen", 0.02, 0.3},
    };
    constexpr const char *names[] = {"Heron",     "Saltwind", "Juniper", "Amber",    "Larkspur",
                                     "Tidewater", "Foxglove", "Cinder",  "Marigold", "Northlight"};
    // Made once, at the first call. Attempts run on from kind to kind, so a changed range, order
    // or height formula moves the places that follow.
    static const QList<PointOfInterest> all = [&] {
        constexpr int ofEach = 5;
        QList<PointOfInterest> places;
        qint64 attempt = 0;
        for (size_t kind = 0; kind < std::size(kinds); ++kind) {
            const auto &[category, noun, lowest, highest] = kinds[kind];
            // Counts only the places that were kept, while attempt moves on each time. The loop
            // ends when five fit, so a new kind needs a range of heights that the island really
            // has.
            for (size_t number = 0; number < ofEach; ++attempt) {
                const double x = middleX + (valueAt(attempt, 1) * 2 - 1) * radius;
                const double y = middleY + (valueAt(attempt, 2) * 2 - 1) * radius;
                const double height = heightAt(x, y);
                const bool isCrowded = std::ranges::any_of(places, [&](const PointOfInterest &place) {
                    const auto &[longitude, latitude] = place.coordinates;
                    return std::hypot(mercator::xOf(longitude) - x, mercator::yOf(latitude) - y) <
                           0.07 * radius;
                });
                if (height < lowest || height > highest || isCrowded)
                    continue;
                // Steps of 2 through ten names give the five of a kind different ones. Kind 5,
                // number 0 is (15 + 0 + 1) % 10 = 6, the Foxglove Camp.
                const char *name = names[(kind * 3 + number * 2 + kind / 5) % std::size(names)];
                places.append({QString("%1 %2").arg(name, noun),
                               category,
                               {mercator::longitudeOf(x), mercator::latitudeOf(y)}});
                ++number;
            }
        }
        return places;
    }();
    return all;
}

} // namespace tindrel::service::island

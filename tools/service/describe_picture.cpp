#include "service/describe_picture.h"

#include "service/sample_pictures.h"

#include <QMap>
#include <algorithm>
#include <map>

namespace tindrel::service
{
namespace
{

// A picture as few colours, in which small differences vanish.
QImage gridOf(const QImage &picture)
{
    constexpr int cells = 12; // in each direction
    return picture.scaled(cells, cells, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
        .convertToFormat(QImage::Format_RGB888);
}

// The mean difference in levels of 0 … 255.
double difference(const QImage &one, const QImage &other)
{
    double sum = 0;
    for (int y = 0; y < one.height(); ++y) {
        const uchar *a = one.constScanLine(y);
        const uchar *b = other.constScanLine(y);
        for (int i = 0; i < 3 * one.width(); ++i)
            sum += std::abs(a[i] - b[i]);
    }
    return sum / (3 * one.width() * one.height());
}

// The colours from top to bottom: they stay alike however the sample model lays a drawing together.
QImage bandsOf(const QImage &grid)
{
    return grid.scaled(1, grid.height(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

std::optional<QString> promptOf(const QImage &grid)
{
    static const QList<QImage> drawings = [] {
        QList<QImage> all;
        for (int number = 0; number < drawingCount(); ++number)
            all.append(bandsOf(gridOf(samplePicture(number, {192, 192}))));
        return all;
    }();
    constexpr double strange = 18;
    const QImage bands = bandsOf(grid);
    const auto distance = [&](const QImage &drawing) { return difference(bands, drawing); };
    const auto nearest = std::ranges::min_element(drawings, {}, distance);
    if (distance(*nearest) > strange)
        return std::nullopt;
    return samplePrompt(int(nearest - drawings.begin()));
}

QString nameOf(const QColor &colour)
{
    const auto [hue, saturation, value] =
        std::tuple(colour.hsvHue(), colour.hsvSaturationF(), colour.valueF());
    if (value < 0.16)
        return "black";
    if (saturation < 0.16)
        return value > 0.84 ? "white" : "grey";
    static const std::map<int, const char *> hues{{15, "red"},    {42, "orange"}, {68, "yellow"},
                                                  {165, "green"}, {255, "blue"},  {290, "violet"},
                                                  {340, "pink"},  {360, "red"}};
    return hues.upper_bound(hue)->second;
}

// "A dark picture in blue and grey"
QString colours(const QImage &grid)
{
    QMap<QString, int> cells;
    double light = 0;
    for (int y = 0; y < grid.height(); ++y) {
        for (int x = 0; x < grid.width(); ++x) {
            const QColor colour = grid.pixelColor(x, y);
            ++cells[nameOf(colour)];
            light += colour.lightnessF() / (grid.width() * grid.height());
        }
    }
    QStringList names = cells.keys();
    std::ranges::stable_sort(names, std::greater(), [&](const QString &name) { return cells[name]; });
    const QString brightness = light < 0.3   ? "A dark picture"
                               : light > 0.7 ? "A bright picture"
                                             : "A picture";
    return brightness + " in " + names.mid(0, 2).join(" and ");
}

} // namespace

QString describePicture(const QImage &picture)
{
    const QImage grid = gridOf(picture);
    return promptOf(grid).value_or(colours(grid));
}

} // namespace tindrel::service

/*
 * Resizes pictures with OpenCV and bends them by coordinate mapping. The sizing functions work out
 * a target size and leave the pixels to resized(). The effects hand remapped() a function that
 * takes a point of the result and returns the point of the source to show there, so the formulas
 * are the inverse of the movement one sees: to enlarge, they divide. Guards ahead of the mapping
 * keep NaN out of the formulas.
 */
#include "store/images/shape.h"

#include "store/images/pixels.h"
#include "store/images/remap.h"

#include <QtMath>
#include <opencv2/imgproc.hpp>

namespace tindrel::images
{

namespace
{

QPointF middleOf(const QImage &image)
{
    return QPointF(image.width(), image.height()) / 2;
}

// The image's y axis points down, so that this is an anticlockwise turn of the picture.
QPointF turnedBack(QPointF point, double radians)
{
    const double sine = std::sin(radians);
    const double cosine = std::cos(radians);
    return {point.x() * cosine - point.y() * sine, point.x() * sine + point.y() * cosine};
}

// The box around a turned picture.
QSizeF turnedBox(QSizeF size, double radians)
{
    // Absolute values, since a turn either way needs the same box: 40 × 20 at 90 degrees gives 20
    // × 40.
    const double sine = std::abs(std::sin(radians));
    const double cosine = std::abs(std::cos(radians));
    return {size.width() * cosine + size.height() * sine, size.width() * sine + size.height() * cosine};
}

// From -1 to 1, the same for the same number.
double noise(quint32 number)
{
    // Shifts and odd multipliers mix the bits without losing any, so that neighbouring numbers
    // give unrelated values. No state is kept between calls.
    number ^= number >> 16;
    number *= 0x7feb352dU;
    number ^= number >> 15;
    number *= 0x846ca68bU;
    number ^= number >> 16;
    return number / double(std::numeric_limits<quint32>::max()) * 2 - 1;
}

} // namespace

QImage resized(const QImage &image, QSize size)
{
    if (image.isNull() || size.isEmpty())
        return {};
    if (image.size() == size)
        return image;
    // Premultiplied, so that colour hidden in transparent pixels doesn't bleed into their
    // neighbours when pixels are blended.
    QImage from = pixelCopy(image, Alpha::premultiplied);
    QImage to = emptyLike(from, size, from.format());
    // Area averaging suits shrinking only. If even one side grows, linear interpolation does both.
    const bool shrinks = size.width() <= image.width() && size.height() <= image.height();
    // A view of the memory of `to`. Size and type already fit, so cv::resize writes there and
    // allocates no buffer of its own.
    cv::Mat pixels = matrix(to);
    cv::resize(matrix(from), pixels, pixels.size(), 0, 0, shrinks ? cv::INTER_AREA : cv::INTER_LINEAR);
    return to;
}

QImage resizedToLongestSide(const QImage &image, int length)
{
    // A double, so that the divisions below keep their fractions: 2000 × 1000 at a length of 1080
    // gives 1080 × 540.
    const double longest = std::max(image.width(), image.height());
    if (longest == 0)
        return {};
    return resized(image, {int(image.width() / longest * length), int(image.height() / longest * length)});
}

QImage scaledToCover(const QImage &image, QSize size)
{
    if (image.isNull() || size.isEmpty())
        return {};
    // The larger factor fills both sides: 2000 × 1000 over 300 × 300 has 0.15 and 0.3, and 0.3
    // gives 600 × 300.
    const double factor =
        std::max(double(size.width()) / image.width(), double(size.height()) / image.height());
    // int() rounds down and could leave a side a pixel short of `size`; expandedTo makes up for
    // it.
    return resized(image, QSize(int(image.width() * factor), int(image.height() * factor)).expandedTo(size));
}

QImage scaledToCoverCentred(const QImage &image, QSize size)
{
    const QImage cover = scaledToCover(image, size);
    return cover.copy((cover.width() - size.width()) / 2, (cover.height() - size.height()) / 2, size.width(),
                      size.height());
}

QImage shrunkToCover(const QImage &image, QSize size)
{
    const QSize needed =
        size.isEmpty() ? image.size() : image.size().scaled(size, Qt::KeepAspectRatioByExpanding);
    // The aspect ratio is kept, so the widths alone tell shrinking from enlarging.
    return needed.width() < image.width() ? resized(image, needed) : image;
}

QImage zoomedIn(const QImage &image, double factor)
{
    // Written as a negation so that NaN, too, gives the source.
    if (!(factor > 1) || std::isinf(factor))
        return image;
    const QPointF middle = middleOf(image);
    return remapped(image, image.size(), Outside::nearestEdge,
                    [=](QPointF point) { return middle + (point - middle) / factor; });
}

QImage straightened(const QImage &image, double degrees)
{
    // Whole turns drop out, so 360 counts as 0. An infinite angle becomes NaN here and is caught
    // below.
    const double radians = qDegreesToRadians(std::fmod(degrees, 360));
    if (image.isNull() || radians == 0 || !std::isfinite(radians))
        return image;
    const QPointF middle = middleOf(image);
    const QSizeF box = turnedBox(image.size(), radians);
    // How far the frame must shrink to lie within the source once turned. For 40 × 20 at 90
    // degrees the ratios are 0.5 and 2; with 2, the corner at (20, 10) from the middle reads from
    // (-5, 10), just on the edge.
    const double enlarged = std::max(box.width() / image.width(), box.height() / image.height());
    return remapped(image, image.size(), Outside::nearestEdge,
                    [=](QPointF point) { return middle + turnedBack(point - middle, radians) / enlarged; });
}

QImage rotated(const QImage &image, double degrees)
{
    const double radians = qDegreesToRadians(std::fmod(degrees, 360));
    if (image.isNull() || radians == 0 || !std::isfinite(radians))
        return image;
    const QPointF middle = middleOf(image);
    const QSizeF box = turnedBox(image.size(), radians);
    // Spreads the result over the whole box, with a scale for each axis so that the size stays the
    // same. 40 × 20 at 90 degrees gives 0.5 and 2, so the proportions of the content can change.
    const double stretchX = box.width() / image.width();
    const double stretchY = box.height() / image.height();
    return remapped(image, image.size(), Outside::transparent, [=](QPointF point) {
        const QPointF inBox = point - middle;
        return middle + turnedBack({inBox.x() * stretchX, inBox.y() * stretchY}, radians);
    });
}

QImage wrappedOffset(const QImage &image, double x, double y)
{
    if (image.isNull() || !std::isfinite(x) || !std::isfinite(y))
        return image;
    // What is left is less than one width or height. y changes its sign because the caller counts
    // upwards and the image downwards.
    const QPointF shift(std::fmod(x, image.width()), -std::fmod(y, image.height()));
    if (shift.isNull())
        return image;
    return remapped(image, image.size(), Outside::wrapped, [=](QPointF point) { return point - shift; });
}

QImage bumpDistorted(const QImage &image, double amount)
{
    if (image.isNull() || !(amount > 0))
        return image;
    const double strength = std::min(amount, 1.0);
    const double radius = image.width() * 0.5 * strength;
    const QPointF middle = middleOf(image);
    return remapped(image, image.size(), Outside::nearestEdge, [=](QPointF point) {
        const QPointF arm = point - middle;
        // Squared distance over squared radius: 0 in the middle, 1 on the rim. The factor below
        // becomes 1 there, so the bulge meets the untouched part without a step. At full strength
        // and half the radius it is 1 - 0.75 × 0.75 = 0.4375.
        const double reach = QPointF::dotProduct(arm, arm) / (radius * radius);
        return reach < 1 ? middle + arm * (1 - strength * (1 - reach) * (1 - reach)) : point;
    });
}

QImage perspectiveRotated(const QImage &image, double x, double y, double z)
{
    // One NaN or infinity among the angles is enough to make the sum non-finite.
    if (image.isNull() || !std::isfinite(x + y + z))
        return image;
    // The first two columns of the turn: the picture lies in the plane of the x and y axes.
    const double turn[3][2] = {
        {std::cos(y) * std::cos(z), -std::cos(y) * std::sin(z)},
        {std::cos(x) * std::sin(z) + std::sin(x) * std::sin(y) * std::cos(z),
         std::cos(x) * std::cos(z) - std::sin(x) * std::sin(y) * std::sin(z)},
        {std::sin(x) * std::sin(z) - std::cos(x) * std::sin(y) * std::cos(z),
         std::sin(x) * std::cos(z) + std::cos(x) * std::sin(y) * std::sin(z)},
    };
    // The eye stands so far away that no part of the picture gets behind it.
    const double distance = 2.0 * std::max(image.width(), image.height());
    const QPointF middle = middleOf(image);
    const QPointF nowhere(-10, -10);
    return remapped(image, image.size(), Outside::transparent, [=](QPointF point) {
        // Where the line from the eye through the point meets the turned picture.
        const double right = (point.x() - middle.x()) / distance;
        const double up = (middle.y() - point.y()) / distance;
        // The wanted point (u, v) of the picture satisfies a·u + b·v = right·distance and c·u +
        // d·v = up·distance. The perspective is already in the four coefficients, so the system is
        // linear and Cramer's rule solves it.
        const double a = turn[0][0] + right * turn[2][0];
        const double b = turn[0][1] + right * turn[2][1];
        const double c = turn[1][0] + up * turn[2][0];
        const double d = turn[1][1] + up * turn[2][1];
        const double determinant = a * d - b * c;
        // The line of sight runs along the picture's plane, which is then seen edge-on.
        if (std::abs(determinant) < 1e-9)
            return nowhere;
        const double u = (right * d - b * up) * distance / determinant;
        const double v = (a * up - right * c) * distance / determinant;
        const double depth = turn[2][0] * u + turn[2][1] * v;
        return depth < distance ? QPointF(middle.x() + u, middle.y() - v) : nowhere;
    });
}

QImage bubbleDistorted(const QImage &image, double intensity, quint32 seed)
{
    if (image.isNull() || intensity == 0 || !std::isfinite(intensity))
        return image;
    const int width = image.width();
    return remapped(image, image.size(), Outside::nearestEdge, [=](QPointF point) {
        // The pixel's index plus the seed, in unsigned arithmetic that may wrap. The same seed
        // repeats the same pattern.
        const auto number = seed + quint32(point.x()) + quint32(point.y()) * quint32(width);
        const double distance = noise(number) * intensity * 0.05;
        return point + QPointF(distance, distance);
    });
}

} // namespace tindrel::images

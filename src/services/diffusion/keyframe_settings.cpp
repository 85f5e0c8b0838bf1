/*
 * Applies one camera move to a picture, and folds two moves into one. The steps of apply build on
 * each other's result, and each distortion that isn't in use is skipped.
 */
#include "services/diffusion/keyframe_settings.h"

#include "store/images/shape.h"

#include <QTransform>
#include <cmath>
#include <numbers>

namespace tindrel
{

// Sheared by angles in degrees. Only the middle of the result is kept, which has no empty corners.
static QImage skewed(const QImage &image, QSizeF angles)
{
    constexpr double degree = std::numbers::pi / 180;
    // The width slants rows sideways and the height slants columns: at a width of 10 degrees, x
    // shifts by about 0.18 pixels per row.
    const QTransform shear(1, std::tan(angles.height() * degree), std::tan(angles.width() * degree), 1, 0, 0);
    const QImage sheared = image.transformed(shear, Qt::SmoothTransformation);
    const QSize extent = sheared.size();
    // Cuts 15% from each side, so 100 pixels leave 70, which are then stretched back to the
    // original size.
    const QImage middle = sheared.copy(qRound(extent.width() * 0.15), qRound(extent.height() * 0.15),
                                       qRound(extent.width() * 0.7), qRound(extent.height() * 0.7));
    return images::resized(middle, image.size());
}

bool KeyframeSettings::movesPicture() const
{
    const QSizeF nowhere(0, 0);
    // An unset rotation counts as 0. Seed steps and the Droste effect are not considered.
    return offset != nowhere || zoom != 1 || rotationDegrees.value_or(0) != 0 || bubbleDistortion != 0 ||
           skew != nowhere;
}

QImage KeyframeSettings::apply(const QImage &image) const
{
    // The order matters: shifting after a rotation or zoom would move the picture by another
    // distance or direction.
    QImage result = images::wrappedOffset(image, offset.width(), offset.height());
    if (bubbleDistortion != 0)
        result = images::bumpDistorted(result, bubbleDistortion);
    if (skew.width() != 0 || skew.height() != 0)
        result = skewed(result, skew);
    if (rotationDegrees)
        result = images::straightened(result, *rotationDegrees);
    return images::zoomedIn(result, zoom);
}

KeyframeSettings KeyframeSettings::after(const KeyframeSettings &earlier) const
{
    KeyframeSettings sum = *this;
    sum.offset += earlier.offset;
    sum.skew += earlier.skew;
    // Zooms are factors, so they multiply where offsets and angles add: 2 and 2 make 4.
    sum.zoom *= earlier.zoom;
    if (sum.rotationDegrees && earlier.rotationDegrees)
        *sum.rotationDegrees += *earlier.rotationDegrees;
    if (sum.bubbleDistortion != 0 && earlier.bubbleDistortion != 0)
        sum.bubbleDistortion += earlier.bubbleDistortion;
    if (sum.droste && earlier.droste)
        sum.droste->zoom = std::fmod(sum.droste->zoom, 1) + earlier.droste->zoom;
    return sum;
}

} // namespace tindrel

#include "store/images/droste.h"

#include "store/images/remap.h"
#include "store/images/shape.h"

#include <QRectF>
#include <complex>
#include <numbers>

namespace tindrel
{

namespace
{

using Complex = std::complex<double>;

// The smallest rectangle around the inset that has the picture's proportions, moved to lie inside it.
QRectF inset(QRectF picture, QRectF wanted)
{
    wanted = wanted.intersected(picture);
    const double share = std::max(wanted.width() / picture.width(), wanted.height() / picture.height());
    QRectF rect(QPointF(), picture.size() * share);
    rect.moveCenter(wanted.center());
    rect.moveLeft(std::clamp(rect.left(), 0.0, picture.width() - rect.width()));
    rect.moveTop(std::clamp(rect.top(), 0.0, picture.height() - rect.height()));
    return rect;
}

} // namespace

QImage Droste::apply(const QImage &image) const
{
    constexpr int fineness = 4; // the small copies would flicker without it
    const QRectF picture(QPointF(), QSizeF(image.size()));
    const QRectF wanted = QRectF(insetPoint0, insetPoint1).normalized();
    if (!wanted.intersects(picture) || !std::isfinite(strands + periodicity + rotation) || !(zoom > 0))
        return image;
    const QRectF hole = inset(picture, wanted);
    const double share = hole.width() / picture.width();
    if (share >= 1 || share * picture.width() < 1)
        return image;

    // The point that stays where it is when the picture is put into the hole.
    const Complex heart(hole.left() / (1 - share), hole.top() / (1 - share));
    // Once around the heart leads `periodicity` times around it and `strands` sizes inwards.
    const Complex twist(periodicity, -strands * std::log(share) / (2 * std::numbers::pi));
    const Complex turn = std::polar(1 / zoom, -rotation);
    const double height = picture.height();

    const auto source = [=](QPointF fine) {
        const QPointF point = fine / fineness;
        const Complex arm = (Complex(point.x(), height - point.y()) - heart) * turn;
        if (arm == 0.0)
            return QPointF();
        Complex found = std::exp(std::log(arm) * twist);
        const auto at = [&] { return QPointF(heart.real() + found.real(), heart.imag() + found.imag()); };
        for (int size = 0; size < 100 && !picture.contains(at()); ++size)
            found *= share;
        for (int size = 0; size < 100 && hole.contains(at()); ++size)
            found /= share;
        return QPointF(at().x(), height - at().y());
    };
    const QImage fine =
        images::remapped(image, image.size() * fineness, images::Outside::nearestEdge, source);
    return images::resized(fine, image.size());
}

} // namespace tindrel

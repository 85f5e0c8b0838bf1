#pragma once

// Colours as hexadecimal text. The codec lets records hold a Color; alpha does not travel.

#include "core/record.h"

#include <QColor>

namespace tindrel
{

QColor colorFromHexText(const QString &text); // "#FF8000", "FF800080" with alpha last; opaque black otherwise
QString hexText(const QColor &color, bool withAlpha = false); // "FF8000"
QColor randomColor();                                         // opaque

// The colour a fraction of the way from one to the other, alpha too; fractions beyond 0 to 1 are clamped.
QColor interpolated(const QColor &from, const QColor &to, double fraction);

template <>
struct Codec<QColor> {
    static QColor read(const QJsonValue &json, DateForm) { return colorFromHexText(detail::readText(json)); }
    static QJsonValue write(const QColor &value, DateForm) { return hexText(value); }
};

} // namespace tindrel

/*
 * Converts colours to and from hexadecimal text, draws random ones and blends two.
 */
#include "core/color.h"

#include <QRandomGenerator>
#include <algorithm>

namespace tindrel
{

QColor colorFromHexText(const QString &text)
{
    const QString digits = text.trimmed().remove('#');
    // The leading hexadecimal digits give the value, but the length of the whole text picks the
    // form. "12G456" has six characters and the value 0x12, so it becomes QColor(0, 0, 18).
    qsizetype length = 0;
    while (length < digits.size() && QStringLiteral("0123456789abcdefABCDEF").contains(digits[length]))
        ++length;
    const quint32 value = quint32(digits.left(length).toULongLong(nullptr, 16));
    // Alpha is the lowest byte here: "FF800080" gives 255, 128, 0 and alpha 128.
    if (digits.size() == 8)
        return QColor(value >> 24 & 0xff, value >> 16 & 0xff, value >> 8 & 0xff, value & 0xff);
    if (digits.size() == 6)
        return QColor(value >> 16 & 0xff, value >> 8 & 0xff, value & 0xff);
    return Qt::black;
}

QString hexText(const QColor &color, bool withAlpha)
{
    const QString text = QString::asprintf("%02X%02X%02X", color.red(), color.green(), color.blue());
    return withAlpha ? text + QString::asprintf("%02X", color.alpha()) : text;
}

QColor randomColor()
{
    // This overload of fromRgb ignores the top byte of the random number and sets alpha to 255.
    return QColor::fromRgb(QRandomGenerator::global()->generate());
}

QColor interpolated(const QColor &from, const QColor &to, double fraction)
{
    // Clamped first, so that no channel leaves its range: 1.7 counts as 1 and gives `to` itself.
    const auto share = float(std::clamp(fraction, 0.0, 1.0));
    const auto between = [share](float a, float b) { return a + (b - a) * share; };
    return QColor::fromRgbF(between(from.redF(), to.redF()), between(from.greenF(), to.greenF()),
                            between(from.blueF(), to.blueF()), between(from.alphaF(), to.alphaF()));
}

} // namespace tindrel

#pragma once

// Points and sizes in records: [x, y] and [width, height].

#include "core/record.h"

#include <QPointF>
#include <QSizeF>

namespace tindrel
{

template <>
struct Codec<QPointF> {
    static QPointF read(const QJsonValue &json, DateForm dates)
    {
        const auto numbers = Codec<QList<double>>::read(json, dates);
        if (numbers.size() != 2)
            throw CodingError("should hold two numbers");
        return {numbers[0], numbers[1]};
    }
    static QJsonValue write(const QPointF &value, DateForm dates)
    {
        return Codec<QList<double>>::write({value.x(), value.y()}, dates);
    }
};

template <>
struct Codec<QSizeF> {
    static QSizeF read(const QJsonValue &json, DateForm dates)
    {
        const auto point = Codec<QPointF>::read(json, dates);
        return {point.x(), point.y()};
    }
    static QJsonValue write(const QSizeF &value, DateForm dates)
    {
        return Codec<QPointF>::write({value.width(), value.height()}, dates);
    }
};

} // namespace tindrel

#pragma once

#include "core/color.h"

namespace tindrel
{

// One adjustable value as data: a whole set of them can be stored, sent and edited. Bounds and rounding are
// told to whoever edits it; nothing here enforces them.
template <typename T>
struct Editable {
    T defaultValue{};
    T value{};
    std::optional<T> min;
    std::optional<T> max;
    std::optional<qint64> roundingLevel;

    Editable() = default;
    explicit Editable(T start, std::optional<T> lowest = {}, std::optional<T> highest = {},
                      std::optional<qint64> rounding = {})
        : defaultValue(start)
        , value(start)
        , min(lowest)
        , max(highest)
        , roundingLevel(rounding)
    {
    }

    bool operator==(const Editable &) const = default;
    BOOST_DESCRIBE_CLASS(Editable, (), (defaultValue, value, min, max, roundingLevel), (), ())
};

} // namespace tindrel

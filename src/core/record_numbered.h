#pragma once

// Enumerations that are written by their number:
//   constexpr bool codesAsNumber(State) { return true; }        // 3

#include "core/record.h"

namespace tindrel
{

template <typename E>
concept NumberedEnum = detail::DescribedEnum<E> && requires { codesAsNumber(E{}); };

template <NumberedEnum E>
struct Codec<E> {
    static E read(const QJsonValue &json, DateForm dates)
    {
        const int number = Codec<int>::read(json, dates);
        if (nameOf(E(number)).isEmpty())
            detail::failCase(QString::number(number), "is none of the known values");
        return E(number);
    }
    static QJsonValue write(E value, DateForm) { return int(value); }
};

} // namespace tindrel

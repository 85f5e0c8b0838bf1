#pragma once

#include "core/record.h"

namespace tindrel
{

// The fields in which `other` differs, with its values: what an update has to send. Null where it has none.
template <detail::Record T>
QJsonObject differences(const T &record, const T &other, DateForm dates = DateForm::iso8601)
{
    QJsonObject changed;
    boost::mp11::mp_for_each<detail::Members<T>>([&](auto member) {
        const auto &value = other.*member.pointer;
        if (record.*member.pointer == value)
            return;
        const QJsonValue json = encode(value, dates);
        changed.insert(detail::latin1(detail::keyOf<T>(member.name)),
                       json.isUndefined() ? QJsonValue() : json);
    });
    return changed;
}

} // namespace tindrel

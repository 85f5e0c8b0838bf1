#pragma once

#include "core/record.h"

namespace tindrel
{

// The fields in which `other` differs, with its values: what an update has to send.
template <detail::Record T>
QJsonObject differences(const T &record, const T &other, DateForm dates = DateForm::iso8601)
{
    QJsonObject changed;
    boost::mp11::mp_for_each<detail::Members<T>>([&](auto member) {
        const auto &value = other.*member.pointer;
        if (!(record.*member.pointer == value))
            changed.insert(detail::latin1(detail::keyOf<T>(member.name)), encode(value, dates));
    });
    return changed;
}

} // namespace tindrel

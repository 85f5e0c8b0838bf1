#pragma once

// Lists and enumerations whose ends meet: after the last comes the first.

#include <QtGlobal>
#include <algorithm>
#include <boost/describe/enumerators.hpp>
#include <boost/mp11/algorithm.hpp>
#include <boost/mp11/list.hpp>
#include <concepts>
#include <optional>

namespace tindrel
{

// The remainder in the range from 0: -1 modulo 12 is 11.
template <std::integral T>
constexpr T modulo(T value, T divisor)
{
    const T rest = value % divisor;
    return rest < 0 ? T(rest + divisor) : rest;
}

// The element `offset` places after the first one equal to `element`; nothing when there is none.
template <typename List>
std::optional<typename List::value_type>
cyclicElement(const List &list, const typename List::value_type &element, qsizetype offset)
{
    const qsizetype index = list.indexOf(element);
    if (index < 0)
        return std::nullopt;
    return list.at(modulo(index + offset, qsizetype(list.size())));
}

// What stands from `offset` on, followed by what stands before it; negative offsets count from the end.
template <typename List>
List rotated(List list, qsizetype offset)
{
    const qsizetype first = offset < 0 ? offset + list.size() : offset;
    if (0 < first && first < list.size())
        std::rotate(list.begin(), list.begin() + first, list.end());
    return list;
}

// The case of a described enumeration so many places further on.
template <typename E>
E cyclicCase(E value, int offset)
{
    using Cases = boost::describe::describe_enumerators<E>;
    constexpr int count = boost::mp11::mp_size<Cases>::value;
    E cases[count] = {};
    int index = 0;
    int current = 0;
    boost::mp11::mp_for_each<Cases>([&](auto enumerator) {
        if (enumerator.value == value)
            current = index;
        cases[index++] = enumerator.value;
    });
    return cases[modulo(current + offset, count)];
}

} // namespace tindrel

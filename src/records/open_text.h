#pragma once

#include "core/record.h"

namespace tindrel
{

// A vocabulary that may grow on the server: any text is a value, the known ones are static members.
//   struct MessageType { QString rawValue; … static const MessageType notification; };
template <typename T>
concept OpenText = std::is_aggregate_v<T> && std::same_as<decltype(T::rawValue), QString>;

template <OpenText T>
struct Codec<T> {
    static T read(const QJsonValue &json, DateForm) { return {detail::readText(json)}; }
    static QJsonValue write(const T &value, DateForm) { return value.rawValue; }
};

} // namespace tindrel

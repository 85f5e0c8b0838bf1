/*
 * Lets one unreadable field of a record be dropped without failing the rest. The type behaves like
 * std::optional, and its Codec passes reading and writing on to the one for the plain optional,
 * turning a CodingError into an empty value.
 */
#pragma once

#include "core/log.h"
#include "core/record.h"

namespace tindrel
{

// An optional field that spoils nothing: what can't be read is absent, and logged. For records of others, who
// send now and then what they shouldn't.
template <typename T>
struct IfReadable : std::optional<T> {
    using std::optional<T>::optional;
    IfReadable() = default;
    IfReadable(std::optional<T> value) : std::optional<T>(std::move(value)) {}

    // Leaves out IfReadable itself, so that its own copy and move assignment stay in use.
    template <typename Value>
        requires(!std::same_as<std::remove_cvref_t<Value>, IfReadable>)
    IfReadable &operator=(Value &&value)
    {
        std::optional<T>::operator=(std::forward<Value>(value));
        return *this;
    }

    bool operator==(const IfReadable &other) const { return plain() == other.plain(); }
    template <std::convertible_to<T> Value>
    bool operator==(const Value &value) const
    {
        // An absent value equals no plain one.
        return plain() == value;
    }
    const std::optional<T> &plain() const { return *this; }
};

template <typename T>
struct MayBeMissing<IfReadable<T>> : std::true_type {
};

template <typename T>
struct Codec<IfReadable<T>> {
    static IfReadable<T> read(const QJsonValue &json, DateForm dates)
    {
        try {
            return Codec<std::optional<T>>::read(json, dates);
        } catch (const CodingError &error) {
            // Only a CodingError is absorbed; other exceptions pass through.
            qCWarning(lcRecords).noquote() << "Ignored a field:" << error.message();
            return {};
        }
    }
    static QJsonValue write(const IfReadable<T> &value, DateForm dates)
    {
        return Codec<std::optional<T>>::write(value.plain(), dates);
    }
};

} // namespace tindrel

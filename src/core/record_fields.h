#pragma once

// Field types that say how a record's field is coded; see core/record.h.

#include <QJsonValue>
#include <QList>
#include <boost/describe/enum.hpp>
#include <memory>
#include <optional>

namespace tindrel
{

// Absent is written as null.
template <typename T>
struct OrNull : std::optional<T> {
    using std::optional<T>::optional;
    using std::optional<T>::operator=;
    OrNull(std::optional<T> value) : std::optional<T>(std::move(value)) {}

    bool operator==(const OrNull &other) const
    {
        return static_cast<const std::optional<T> &>(*this) == static_cast<const std::optional<T> &>(other);
    }
};

// Keeps the value given at its declaration when the key is missing or null.
template <typename T>
struct OrDefault {
    T value{};

    operator const T &() const { return value; }
    bool operator==(const OrDefault &) const = default;
};

// Belongs to the record in memory only: neither coded nor compared.
template <typename T>
struct NotCoded {
    std::optional<T> value;

    bool operator==(const NotCoded &) const { return true; }
};

enum class NumberPrecision { original, twoPoint, integer };
BOOST_DESCRIBE_ENUM(NumberPrecision, original, twoPoint, integer)
constexpr bool codesAsObject(NumberPrecision)
{
    return true;
}

// A number that a server sends as a number or as text.
template <typename T>
struct NumberOrText {
    std::optional<T> value;
    NumberPrecision precision = NumberPrecision::original;

    bool operator==(const NumberOrText &) const = default;
};

// A list that outlives a bad element: what could not be read is kept aside and written back in its place.
template <typename T>
struct TolerantList : QList<T> {
    using QList<T>::QList;
    TolerantList(QList<T> list) : QList<T>(std::move(list)) {}

    QList<std::pair<qsizetype, QJsonValue>> skipped;

    bool operator==(const TolerantList &) const = default;
};

// A value on the heap, so that a record can contain its own kind.
template <typename T>
class Boxed
{
public:
    Boxed() : m_value(std::make_unique<T>()) {}
    Boxed(T value) : m_value(std::make_unique<T>(std::move(value))) {}
    Boxed(const Boxed &other) : m_value(std::make_unique<T>(*other)) {}
    Boxed(Boxed &&other) noexcept = default;
    Boxed &operator=(Boxed other) noexcept
    {
        std::swap(m_value, other.m_value);
        return *this;
    }

    T &operator*() { return *m_value; }
    const T &operator*() const { return *m_value; }
    T *operator->() { return m_value.get(); }
    const T *operator->() const { return m_value.get(); }
    bool operator==(const Boxed &other) const { return **this == *other; }

private:
    std::unique_ptr<T> m_value;
};

template <typename T>
struct MayBeMissing : std::false_type {
};
template <typename T>
struct MayBeMissing<OrNull<T>> : std::true_type {
};
template <typename T>
struct MayBeMissing<NumberOrText<T>> : std::true_type {
};

} // namespace tindrel

#pragma once

// How a record reads in QML: each field by its name, and the records and lists inside it in the same way.
//
//   Q_PROPERTY(QVariant user READ user NOTIFY changed)
//   QVariant user() const { return forQml(m_user); }
//
//   Label { text: page.user.username }
//   Repeater {
//       model: page.user.photos
//       delegate: Picture { required property var modelData; source: modelData.imageURL }
//   }
//
// What is absent is undefined, or empty where it would be a text or an address. Ids and enumerations are
// texts. Fields whose names end in "URL" or "URLs" hold addresses from outside: what isn't http or https
// arrives empty.

#include "core/web_address.h"
#include "records/open_text.h"

#include <QVariant>

namespace tindrel
{
namespace detail
{

constexpr bool holdsAddress(std::string_view field)
{
    return field.find("URL") != field.npos || field == "url";
}

template <typename T>
concept ReadsAsText = std::same_as<T, QString> || std::same_as<T, QUuid> || OpenText<T> || DescribedEnum<T>;

template <typename T>
concept Dictionary = requires { typename T::mapped_type; };

template <typename T>
QVariant valueForQml(const T &value, bool isAddress);

template <typename T>
QVariantMap fieldsForQml(const T &record)
{
    QVariantMap fields;
    boost::mp11::mp_for_each<Members<T>>([&](auto member) {
        fields.insert(member.name, valueForQml(record.*member.pointer, holdsAddress(member.name)));
    });
    return fields;
}

template <typename T>
QVariant absentForQml(bool isAddress)
{
    if (std::same_as<T, QUrl> || (std::same_as<T, QString> && isAddress))
        return QUrl();
    return ReadsAsText<T> ? QVariant(QString()) : QVariant();
}

template <typename T>
QVariant valueForQml(const T &value, bool isAddress)
{
    if constexpr (std::same_as<T, QString>) {
        return isAddress ? QVariant(webAddressOrEmpty(value)) : QVariant(value);
    } else if constexpr (std::same_as<T, QUrl>) {
        return webAddressOrEmpty(value.toString());
    } else if constexpr (std::same_as<T, QUuid>) {
        return idText(value);
    } else if constexpr (OpenText<T>) {
        return value.rawValue;
    } else if constexpr (DescribedEnum<T>) {
        return nameOf(value);
    } else if constexpr (Record<T>) {
        return fieldsForQml(value);
    } else if constexpr (requires { value.has_value(); }) {
        return value ? valueForQml(*value, isAddress) : absentForQml<typename T::value_type>(isAddress);
    } else if constexpr (requires { value.value; }) { // OrDefault, NumberOrText, NotCoded
        return valueForQml(value.value, isAddress);
    } else if constexpr (requires { *value; }) {
        return valueForQml(*value, isAddress);
    } else if constexpr (Dictionary<T>) {
        QVariantMap entries;
        for (auto entry = value.begin(); entry != value.end(); ++entry)
            entries.insert(entry.key(), valueForQml(entry.value(), isAddress));
        return entries;
    } else if constexpr (std::ranges::range<T> && !std::same_as<T, QByteArray>) {
        QVariantList list;
        for (const auto &element : value)
            list.append(valueForQml(element, isAddress));
        return list;
    } else {
        return QVariant::fromValue(value);
    }
}

} // namespace detail

template <typename T>
QVariant forQml(const T &value)
{
    return detail::valueForQml(value, false);
}

} // namespace tindrel

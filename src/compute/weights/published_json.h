#pragma once

#include "compute/error.h"

#include <boost/json.hpp>
#include <filesystem>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

namespace tindrel::compute
{

// Reads a file that holds one JSON object. Throws ModelError, which names the file.
boost::json::object readObject(const std::filesystem::path &file);

template <typename T>
inline constexpr bool isList = false;
template <typename T>
inline constexpr bool isList<std::vector<T>> = true;
template <typename T>
inline constexpr bool isOptional = false;
template <typename T>
inline constexpr bool isOptional<std::optional<T>> = true;

// The value as a number, text, flag or list. Throws ModelError, which names the key.
template <typename T>
T valueAs(const boost::json::value &value, std::string_view key)
{
    const auto require = [&](bool fits) {
        if (!fits)
            throw ModelError("\"" + std::string(key) + "\" is of another type than expected");
    };
    if constexpr (isList<T>) {
        require(value.is_array());
        T list;
        for (const boost::json::value &element : value.get_array())
            list.push_back(valueAs<typename T::value_type>(element, key));
        return list;
    } else if constexpr (std::is_same_v<T, std::string>) {
        require(value.is_string());
        return std::string(value.get_string());
    } else if constexpr (std::is_same_v<T, bool>) {
        require(value.is_bool());
        return value.get_bool();
    } else {
        boost::json::error_code error;
        const T number = value.to_number<T>(error);
        require(!error);
        return number;
    }
}

// The same for a key of an object: none when it is missing or null.
template <typename T>
std::optional<T> optionalField(const boost::json::object &object, std::string_view key)
{
    const boost::json::value *value = object.if_contains(key);
    return value && !value->is_null() ? std::optional(valueAs<T>(*value, key)) : std::nullopt;
}

template <typename T>
T field(const boost::json::object &object, std::string_view key)
{
    if (auto value = optionalField<T>(object, key))
        return std::move(*value);
    throw ModelError("\"" + std::string(key) + "\" is missing");
}

} // namespace tindrel::compute

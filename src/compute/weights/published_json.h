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

// The value as a text, flag, number or list. Whole numbers are sizes, of which too large ones would take all
// memory before anything else could refuse them. Throws ModelError, which names the key.
template <typename T>
T valueAs(const boost::json::value &value, std::string_view key)
{
    const auto require = [&](bool fits, const char *wanted) {
        if (!fits)
            throw ModelError("\"" + std::string(key) + "\" should be " + wanted);
    };
    if constexpr (isList<T>) {
        constexpr size_t longest = 32;
        require(value.is_array() && !value.get_array().empty() && value.get_array().size() <= longest,
                "a list of 1 to 32 entries");
        T list;
        for (const boost::json::value &element : value.get_array())
            list.push_back(valueAs<typename T::value_type>(element, key));
        return list;
    } else if constexpr (std::is_same_v<T, std::string>) {
        require(value.is_string(), "a text");
        return std::string(value.get_string());
    } else if constexpr (std::is_same_v<T, bool>) {
        require(value.is_bool(), "true or false");
        return value.get_bool();
    } else if constexpr (std::is_integral_v<T>) {
        constexpr T largest = 1 << 24;
        boost::json::error_code error;
        const T number = value.to_number<T>(error);
        require(!error && number >= 1 && number <= largest, "a whole number from 1 to 16777216");
        return number;
    } else {
        require(value.is_number(), "a number");
        return value.to_number<T>();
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

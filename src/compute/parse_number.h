#pragma once

#include <charconv>
#include <optional>
#include <string_view>

namespace tindrel::compute
{

// The number that the whole text is, with or without a sign; none when there is anything else in it.
template <typename Number>
std::optional<Number> parseNumber(std::string_view text)
{
    if (text.starts_with('+') && !text.starts_with("+-"))
        text.remove_prefix(1);
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc{} && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

} // namespace tindrel::compute

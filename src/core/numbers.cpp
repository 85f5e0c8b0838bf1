/*
 * Parses a whole text as one number, taking sign and hexadecimal prefix off first because
 * std::from_chars accepts neither "+" nor "0x".
 */
#include "core/numbers.h"

#include <charconv>

namespace tindrel
{

std::optional<double> numberFromText(std::string_view text)
{
    const bool isNegative = text.starts_with('-');
    if (isNegative || text.starts_with('+'))
        text.remove_prefix(1);
    const bool isHexadecimal = text.starts_with("0x") || text.starts_with("0X");
    if (isHexadecimal)
        text.remove_prefix(2);
    double value = 0;
    const auto [end, failure] = std::from_chars(
        text.begin(), text.end(), value, isHexadecimal ? std::chars_format::hex : std::chars_format::general);
    // from_chars takes a minus itself, so "--5" and "0x-5" have to be refused here.
    if (failure != std::errc() || end != text.end() || text.starts_with('-'))
        return std::nullopt;
    return isNegative ? -value : value;
}

} // namespace tindrel

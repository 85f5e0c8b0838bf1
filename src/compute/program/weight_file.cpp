/*
 * Finds constants in a mapped or loaded weight file and converts their numbers to float or
 * int64_t. numberFormat turns the program's name for an element type into a format,
 * WeightFile::constant checks the record in the file against that format and the expected count,
 * and readNumbers or readIntegers then widens a range of the bytes found. The readers check no
 * bounds themselves, so the range must lie within what constant() has confirmed.
 */
#include "compute/program/weight_file.h"

#include "compute/error.h"
#include "compute/program/kernels/kernels.h"

#include <bit>
#include <charconv>
#include <cstring>
#include <optional>

namespace tindrel::compute
{

namespace
{

static_assert(std::endian::native == std::endian::little, "the file's numbers are read as they stand");

constexpr uint32_t recordMark = 0xDEADBEEF;

// Copied byte for byte from the file, so the order and widths of the fields are fixed: 4 + 4 + 8 +
// 8 = 24 bytes without padding.
struct Record {
    uint32_t mark;
    uint32_t type;
    uint64_t size;
    uint64_t offset;
};

// Newer files have more types; for those, only the size is compared.
std::optional<NumberFormat> recordFormat(uint32_t type)
{
    using enum NumberFormat::Family;
    switch (type) {
    case 1:
        return NumberFormat{real, 16};
    case 2:
        return NumberFormat{real, 32};
    case 3:
        return NumberFormat{natural, 8};
    case 4:
        return NumberFormat{integer, 8};
    case 5:
        return NumberFormat{brainReal, 16};
    case 6:
        return NumberFormat{integer, 16};
    case 7:
        return NumberFormat{natural, 16};
    default:
        return {};
    }
}

template <class T, class Number>
void widen(const std::byte *data, int64_t first, int64_t count, Number *to)
{
    // `first` counts numbers, not bytes. The memcpy below allows data that isn't aligned for T.
    data += first * int64_t(sizeof(T));
    for (int64_t i = 0; i < count; i++) {
        T value;
        std::memcpy(&value, data + i * int64_t(sizeof(T)), sizeof(T));
        to[i] = Number(value);
    }
}

template <class Number>
void widenPacked(NumberFormat format, const std::byte *data, int64_t first, int64_t count, Number *to)
{
    const int bits = format.bits;
    const bool isSigned = format.family == NumberFormat::Family::integer;
    for (int64_t i = 0; i < count; i++) {
        // Numbers are packed from the lowest bit of each byte: number 3 of 4 bits starts at bit
        // 12, which is the upper half of byte 1.
        const int64_t place = (first + i) * bits, shift = place % 8;
        int value = int(data[place / 8]) >> shift;
        // Widths such as 3 can cross into the next byte: number 2 starts at bit 6 and needs one
        // bit more. The condition also keeps the last number from reading beyond the data.
        if (shift + bits > 8)
            value |= int(data[place / 8 + 1]) << (8 - shift);
        value &= (1 << bits) - 1;
        // Extends the sign: the 4 bits 1111 are 15, and 15 - 16 = -1.
        if (isSigned && value >> (bits - 1))
            value -= 1 << bits;
        to[i] = Number(value);
    }
}

} // namespace

NumberFormat numberFormat(std::string_view elementType)
{
    using enum NumberFormat::Family;
    if (elementType == "bool")
        return {natural, 8};
    for (const auto &[prefix, family] :
         {std::pair{std::string_view("fp"), real}, {"bf", brainReal}, {"int", integer}, {"uint", natural}}) {
        if (!elementType.starts_with(prefix))
            continue;
        const std::string_view digits = elementType.substr(prefix.size());
        int bits = 0;
        // The digits must reach to the end, so "fp16x" is refused. A bare "int" leaves `bits` at
        // 0, which the check below turns down for each family.
        if (std::from_chars(digits.data(), digits.data() + digits.size(), bits).ptr != digits.end())
            continue;
        const bool isWhole = bits == 8 || bits == 16 || bits == 32 || bits == 64;
        // Reals have 16, 32 or 64 bits and brain floats 16; whole numbers may also have 8 or,
        // packed, 1 to 7.
        if (family == real        ? isWhole && bits > 8
            : family == brainReal ? bits == 16
                                  : isWhole || (bits > 0 && bits < 8))
            return {family, bits};
    }
    throw ModelError("numbers of type \"" + std::string(elementType) + "\" are not supported");
}

// For whole numbers only: a format that isn't `integer` is read as unsigned, so real numbers would
// come out as their bit patterns.
template <class Number>
static void readWhole(NumberFormat format, const std::byte *data, int64_t first, int64_t count, Number *to)
{
    if (format.bits < 8)
        return widenPacked(format, data, first, count, to);
    if (format.family == NumberFormat::Family::integer)
        return format.bits == 8    ? widen<int8_t>(data, first, count, to)
               : format.bits == 16 ? widen<int16_t>(data, first, count, to)
               : format.bits == 32 ? widen<int32_t>(data, first, count, to)
                                   : widen<int64_t>(data, first, count, to);
    return format.bits == 8    ? widen<uint8_t>(data, first, count, to)
           : format.bits == 16 ? widen<uint16_t>(data, first, count, to)
           : format.bits == 32 ? widen<uint32_t>(data, first, count, to)
                               : widen<uint64_t>(data, first, count, to);
}

void readNumbers(NumberFormat format, const std::byte *data, int64_t first, int64_t count, float *to)
{
    using enum NumberFormat::Family;
    // The kernel takes no starting index, so the data is moved on by 2 bytes for each number
    // skipped.
    if (format.family == real)
        return format.bits == 16   ? kernels().widenHalves(data + first * 2, count, to)
               : format.bits == 32 ? widen<float>(data, first, count, to)
                                   : widen<double>(data, first, count, to);
    if (format.family != brainReal)
        return readWhole(format, data, first, count, to);
    for (int64_t i = 0; i < count; i++) {
        uint16_t bits;
        std::memcpy(&bits, data + (first + i) * 2, 2);
        // A brain float is the upper half of a float: 0x3F80 becomes 0x3F800000, which is 1.
        to[i] = std::bit_cast<float>(uint32_t(bits) << 16);
    }
}

void readIntegers(NumberFormat format, const std::byte *data, int64_t first, int64_t count, int64_t *to)
{
    readWhole(format, data, first, count, to);
}

// `offset` is the place of the record, which in turn names the place of the numbers, counted from
// the start of the file. The returned span points into the file's content and may be longer than
// `count` numbers need.
std::span<const std::byte> WeightFile::constant(uint64_t offset, NumberFormat format, int64_t count) const
{
    const auto fail = [&](const std::string &what) {
        throw ModelError(m_path.string() + ": " + what + " at byte " + std::to_string(offset) +
                         ". The download may be incomplete: fetch the model again.");
    };
    const std::span<const std::byte> content = m_file.content();
    // Comparing the offset first keeps the unsigned subtraction from wrapping around; the check of
    // the record's own offset and size follows the same order.
    if (offset > content.size() || content.size() - offset < sizeof(Record))
        fail("ends before the constant");
    Record record;
    std::memcpy(&record, content.data() + offset, sizeof(record));
    if (record.mark != recordMark)
        fail("there is no constant");
    // An unknown type falls back to the expected format and so passes.
    if (recordFormat(record.type).value_or(format) != format)
        fail("there are numbers of another type than the program says");
    if (record.offset > content.size() || record.size > content.size() - record.offset)
        fail("ends within the constant");
    // A byte holds at most 8 numbers, so a count beyond 8 times the file's size can't be right and
    // is refused before format.bytes calculates with it.
    if (count < 0 || count > int64_t(content.size()) * 8 || format.bytes(count) > record.size)
        fail("there are fewer numbers than the program says");
    return content.subspan(record.offset, record.size);
}

} // namespace tindrel::compute

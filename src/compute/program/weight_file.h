#pragma once

#include "compute/mapped_file.h"

#include <cstdint>
#include <string_view>

namespace tindrel::compute
{

// How numbers are stored: "fp16", "bf16", "int8", "uint4" … Narrow ones are packed, lowest bits first.
struct NumberFormat {
    enum class Family { real, brainReal, integer, natural } family = Family::real;
    int bits = 32;

    bool operator==(const NumberFormat &) const = default;
    size_t bytes(int64_t count) const { return (size_t(count) * size_t(bits) + 7) / 8; }
};

// Throws ModelError for a name that isn't a type of numbers.
NumberFormat numberFormat(std::string_view elementType);

// Reads `count` numbers from position `first` on.
void readNumbers(NumberFormat format, const std::byte *data, int64_t first, int64_t count, float *to);
// Whole numbers, exactly: float has no room for those above 2²⁴.
void readIntegers(NumberFormat format, const std::byte *data, int64_t first, int64_t count, int64_t *to);

// The constants of a compiled model.
class WeightFile
{
public:
    explicit WeightFile(const std::filesystem::path &path) : m_path(path), m_file(path) {}

    // `offset` is that of the constant's record. Throws ModelError if the file doesn't hold `count` numbers
    // of the format there.
    std::span<const std::byte> constant(uint64_t offset, NumberFormat format, int64_t count) const;

private:
    std::filesystem::path m_path;
    MappedFile m_file;
};

} // namespace tindrel::compute

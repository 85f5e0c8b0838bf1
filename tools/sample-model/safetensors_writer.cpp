/*
 * Writes tensors to a file with a JSON description in front. writeSafetensors() goes through the
 * list twice: first it derives all offsets from types and shapes alone, then it asks each tensor
 * for its bytes and writes them, so no more than one tensor's result is held at a time.
 * TensorToWrite::reals() makes a tensor from floats that storedAs() converts only when it is
 * asked.
 */
#include "safetensors_writer.h"

#include "files.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <fstream>
#include <numeric>
#include <stdexcept>

namespace tindrel
{

namespace
{

template <typename Number>
std::vector<std::byte> bytesOf(const std::vector<Number> &numbers)
{
    const auto bytes = std::as_bytes(std::span(numbers));
    return {bytes.begin(), bytes.end()};
}

uint64_t sizeOf(const TensorToWrite &tensor)
{
    const std::string &type = tensor.type;
    // The width is read from the digits of the type's name: "BF16" gives 16 bits, or 2 bytes for
    // each number. A name without digits throws. An empty shape counts as one number.
    const uint64_t bits = std::stoull(type.substr(type.find_first_of("0123456789")));
    return std::accumulate(tensor.shape.begin(), tensor.shape.end(), bits / 8, std::multiplies<uint64_t>());
}

} // namespace

std::vector<std::byte> storedAs(const std::string &type, std::span<const float> numbers)
{
    if (type == "F16")
        return bytesOf(std::vector<_Float16>(numbers.begin(), numbers.end()));
    if (type == "F32")
        return bytesOf(std::vector(numbers.begin(), numbers.end()));
    if (type != "BF16")
        throw std::invalid_argument("Numbers can't be stored as " + type);
    std::vector<uint16_t> rounded(numbers.size());
    std::ranges::transform(numbers, rounded.begin(), [](float number) {
        const auto bits = std::bit_cast<uint32_t>(number);
        // Keeps the upper 16 bits, rounded to the nearest value and to an even one at a tie.
        // 0x3F808000 lies half way and goes down to 0x3F80; 0x3F818000 has an odd last bit, gets
        // one more and goes up to 0x3F82.
        return static_cast<uint16_t>((bits + 0x7FFF + (bits >> 16 & 1)) >> 16);
    });
    return bytesOf(rounded);
}

TensorToWrite TensorToWrite::reals(std::string name, compute::Shape shape, std::vector<float> numbers,
                                   std::string type)
{
    // The function owns the numbers, so they live as long as the tensor does; the type is copied
    // because both need it.
    return {std::move(name), type, std::move(shape),
            [numbers = std::move(numbers), type] { return storedAs(type, numbers); }};
}

void writeSafetensors(const std::filesystem::path &file, const std::vector<TensorToWrite> &tensors)
{
    std::string description = "{";
    uint64_t place = 0;
    for (const TensorToWrite &tensor : tensors) {
        std::string shape;
        for (const int64_t size : tensor.shape)
            shape += (shape.empty() ? "" : ",") + std::to_string(size);
        const uint64_t end = place + sizeOf(tensor);
        description += (place ? "," : "") + inQuotes(tensor.name) + ":{\"dtype\":" + inQuotes(tensor.type) +
                       ",\"shape\":[" + shape + "],\"data_offsets\":[" + std::to_string(place) + "," +
                       std::to_string(end) + "]}";
        place = end;
    }
    description += "}";
    description.resize((description.size() + 7) / 8 * 8, ' '); // so that numbers lie at even places

    std::ofstream stream;
    stream.exceptions(std::ios::failbit | std::ios::badbit);
    stream.open(file, std::ios::binary);
    const uint64_t length = description.size();
    stream.write(reinterpret_cast<const char *>(&length), sizeof length);
    stream << description;
    for (const TensorToWrite &tensor : tensors) {
        const std::vector<std::byte> data = tensor.data();
        // The offsets are already in the file by now, so data of another length would shift every
        // tensor after it.
        if (data.size() != sizeOf(tensor))
            throw std::logic_error(tensor.name + " has another size than its shape says");
        stream.write(reinterpret_cast<const char *>(data.data()), static_cast<std::streamsize>(data.size()));
    }
    // Closed by hand, because a failure to write the last buffered bytes throws here but would be
    // lost in the destructor.
    stream.close();
}

} // namespace tindrel

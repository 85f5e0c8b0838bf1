/*
 * Opens a weight file, parses the JSON description at its start and keeps a view of each tensor's
 * bytes without copying the numbers. The checks happen while the file opens: first the length of
 * the description, then for each tensor that its range lies within the file and that shape and
 * format need exactly that many bytes. A tensor in the map therefore has a count that agrees with
 * its shape. What goes wrong within a tensor is caught and thrown again with the path and the
 * tensor's name.
 */
#include "compute/weights/safetensors.h"

#include "compute/error.h"

#include <boost/json.hpp>
#include <cstring>

namespace json = boost::json;

namespace tindrel::compute
{

namespace
{

using Stored = SafetensorsFile::Stored;

// Used in the initializer of m_path, which is declared before m_file, so a wrong extension is
// refused before the file is opened.
const std::filesystem::path &checked(const std::filesystem::path &path)
{
    if (path.extension() != ".safetensors")
        throw ModelError(path.string() + ": is no file of the kind \".safetensors\".");
    return path;
}

// "F16", "BF16", "U32" …
NumberFormat formatNamed(std::string_view name)
{
    if (name == "BOOL")
        return numberFormat("bool");
    // Only the letters in front are replaced: "BF16" becomes "bf16", "F16" becomes "fp16" and
    // "U32" becomes "uint32". Names that start otherwise go on unchanged.
    for (const auto &[letters, type] :
         {std::pair("BF", "bf"), std::pair("F", "fp"), std::pair("I", "int"), std::pair("U", "uint")})
        if (name.starts_with(letters))
            return numberFormat(type + std::string(name.substr(std::strlen(letters))));
    return numberFormat(name);
}

// The size in bits, as far as the file could hold that many.
size_t bitsOf(const Stored &tensor, size_t most)
{
    size_t bits = size_t(tensor.format.bits);
    // The limit is checked after each factor. Otherwise the shape [4611686018427387904, 4] would
    // wrap around to 0 bits and fit an empty range.
    for (const int64_t size : tensor.shape)
        if (size < 0 || __builtin_mul_overflow(bits, size_t(size), &bits) || bits > 8 * most)
            throw ModelError("is larger than the file");
    return bits;
}

// Missing keys and values of the wrong kind throw exceptions of the JSON library here, which the
// constructor turns into a message about the tensor.
Stored read(const json::object &description, std::span<const std::byte> data)
{
    Stored result;
    result.format = formatNamed(description.at("dtype").as_string());
    for (const json::value &size : description.at("shape").as_array())
        result.shape.push_back(size.to_number<int64_t>());
    const json::array &offsets = description.at("data_offsets").as_array();
    const auto begin = offsets.at(0).to_number<uint64_t>(), end = offsets.at(1).to_number<uint64_t>();
    // Comparing begin with end first keeps the subtractions below from wrapping around.
    if (begin > end || end > data.size())
        throw ModelError("lies beyond the end of the file");
    // Compared in bits, the unit of the format: two F32 numbers are 64 bits and need a range of 8
    // bytes.
    if (bitsOf(result, data.size()) != 8 * (end - begin))
        throw ModelError("has another size than its shape says");
    result.data = data.subspan(begin, end - begin);
    return result;
}

} // namespace

// Eight bytes tell the length of the description, which is followed by the numbers.
SafetensorsFile::SafetensorsFile(const std::filesystem::path &path) : m_path(checked(path)), m_file(path)
{
    const auto fail = [&](const std::string &what) {
        throw ModelError(path.string() + ": " + what +
                         ". The download may be incomplete: fetch the model again.");
    };
    const std::span<const std::byte> content = m_file.content();
    uint64_t length = 0;
    if (content.size() < sizeof length)
        fail("ends within its description");
    std::memcpy(&length, content.data(), sizeof length);
    // The subtraction can't wrap after the check above, whereas adding 8 to a huge length could.
    if (length > content.size() - sizeof length)
        fail("ends within its description");
    const auto *text = reinterpret_cast<const char *>(content.data()) + sizeof length;
    json::error_code error;
    const json::value description = json::parse({text, length}, error);
    if (error || !description.is_object())
        fail("has no readable description");
    for (const auto &[name, value] : description.get_object()) {
        // This entry holds notes about the file and has neither a format nor offsets.
        if (name == "__metadata__")
            continue;
        try {
            // Offsets count from the end of the description, not from the start of the file.
            m_tensors.emplace(name, read(value.as_object(), content.subspan(sizeof length + length)));
        } catch (const ModelError &reason) {
            fail("the tensor \"" + std::string(name) + "\" is damaged (" + reason.what() + ")");
        } catch (const std::exception &) {
            fail("the description of the tensor \"" + std::string(name) + "\" is damaged");
        }
    }
}

// The pointer leads into the map and is valid as long as this object lives.
const Stored *SafetensorsFile::find(std::string_view name) const
{
    const auto found = m_tensors.find(name);
    return found == m_tensors.end() ? nullptr : &found->second;
}

const Stored &SafetensorsFile::at(std::string_view name) const
{
    if (const Stored *tensor = find(name))
        return *tensor;
    throw ModelError(m_path.string() + ": has no tensor \"" + std::string(name) +
                     "\". This is another kind of model.");
}

} // namespace tindrel::compute

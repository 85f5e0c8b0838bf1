#pragma once

#include "compute/model.h"
#include "compute/program/weight_file.h"

#include <map>
#include <string>

namespace tindrel::compute
{

// The tensors of a published weight file ("….safetensors"), by name and as they are stored:
//
//     const SafetensorsFile weights(folder / "model.safetensors");
//     const SafetensorsFile::Stored &bias = weights.at("layers.0.bias");
//     readNumbers(bias.format, bias.data.data(), 0, bias.count(), to);
class SafetensorsFile
{
public:
    struct Stored {
        NumberFormat format;
        Shape shape;
        std::span<const std::byte> data; // as long as the file is open

        int64_t count() const { return int64_t(data.size() * 8) / format.bits; }
    };

    // Throws ModelError when the file isn't whole, or is another kind of file.
    explicit SafetensorsFile(const std::filesystem::path &path);

    const std::map<std::string, Stored, std::less<>> &tensors() const { return m_tensors; }
    const Stored *find(std::string_view name) const;
    const Stored &at(std::string_view name) const; // throws ModelError when there is none

private:
    std::filesystem::path m_path;
    MappedFile m_file;
    std::map<std::string, Stored, std::less<>> m_tensors;
};

} // namespace tindrel::compute

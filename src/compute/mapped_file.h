#pragma once

#include <cstddef>
#include <filesystem>
#include <span>

namespace tindrel::compute
{

// A file of a model in the address space: only what is read takes up memory. Throws ModelError when it is
// empty or cannot be read.
class MappedFile
{
public:
    explicit MappedFile(const std::filesystem::path &path);
    MappedFile(const MappedFile &) = delete;
    MappedFile &operator=(const MappedFile &) = delete;
    ~MappedFile();

    std::span<const std::byte> content() const { return m_content; }

private:
    std::span<const std::byte> m_content;
};

} // namespace tindrel::compute

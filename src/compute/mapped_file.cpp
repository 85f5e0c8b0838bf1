/*
 * Maps a whole regular file read-only and unmaps it on destruction. The constructor either leaves
 * a non-empty mapping or throws, with lack of address space or memory told apart from a file that
 * is unusable.
 */
#include "compute/mapped_file.h"

#include "compute/program/huge_memory.h"

#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace tindrel::compute
{

MappedFile::MappedFile(const std::filesystem::path &path)
{
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK); // never waits for a pipe
    if (file < 0)
        throw ModelError(path.string() + ": " + std::strerror(errno) + ". Download the model again.");
    bool hasNoRoom = false;
    struct stat status{};
    if (fstat(file, &status) == 0 && S_ISREG(status.st_mode) && status.st_size > 0) {
        void *address = mmap(nullptr, size_t(status.st_size), PROT_READ, MAP_SHARED, file, 0);
        // Must be noted here, since close() may change errno.
        hasNoRoom = address == MAP_FAILED && errno == ENOMEM;
        if (address != MAP_FAILED)
            m_content = {static_cast<const std::byte *>(address), size_t(status.st_size)};
    }
    // The mapping outlives the descriptor, and closing before the throws keeps it from leaking.
    close(file);
    if (hasNoRoom)
        throw TooLittleMemory();
    if (m_content.empty())
        throw ModelError(path.string() + ": is empty or cannot be read. Download the model again.");
}

MappedFile::~MappedFile()
{
    // Reached only after a constructor that succeeded, so there is a mapping to remove.
    munmap(const_cast<std::byte *>(m_content.data()), m_content.size());
}

} // namespace tindrel::compute

#include "compute/program/huge_memory.h"

#include "compute/error.h"

#include <fstream>
#include <limits>
#include <string>
#include <sys/mman.h>

namespace tindrel::compute
{

size_t availableMemory()
{
    std::ifstream file("/proc/meminfo");
    std::string name;
    for (size_t kilobytes = 0; file >> name >> kilobytes; file.ignore(64, '\n'))
        if (name == "MemAvailable:")
            return kilobytes * 1024;
    return std::numeric_limits<size_t>::max();
}

[[noreturn]] static void failForWantOf(size_t bytes)
{
    throw ModelError("there is too little memory: " + std::to_string(bytes / 1'000'000 + 1) +
                     " MB more are needed. Close other programs, or choose a smaller model.");
}

std::shared_ptr<std::byte> hugeMemory(size_t bytes)
{
    // The system promises more than it has, and ends programs that believe it.
    if (const size_t available = availableMemory(); bytes > available)
        failForWantOf(bytes - available);

    constexpr size_t page = size_t(1) << 21;
    const size_t size = (bytes + page - 1) / page * page + page; // the first whole page may begin later
    void *address = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (address == MAP_FAILED)
        failForWantOf(size);
    madvise(address, size, MADV_HUGEPAGE);
    const auto start = reinterpret_cast<size_t>(address);
    auto *first = reinterpret_cast<std::byte *>((start + page - 1) / page * page);
    return {first, [=](std::byte *) { munmap(address, size); }};
}

} // namespace tindrel::compute

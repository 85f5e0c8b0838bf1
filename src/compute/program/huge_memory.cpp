#include "compute/program/huge_memory.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <limits>
#include <string>
#include <sys/mman.h>
#include <sys/resource.h>

namespace tindrel::compute
{

namespace
{

constexpr size_t unlimited = std::numeric_limits<size_t>::max();

// A line such as "MemAvailable:   1234 kB" of a file of the system.
size_t bytesIn(const char *path, const std::string &wanted)
{
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);)
        if (line.starts_with(wanted))
            return std::stoull(line.substr(wanted.size())) * 1024;
    return unlimited;
}

size_t leftByLimit()
{
    rlimit limit{};
    if (getrlimit(RLIMIT_DATA, &limit) != 0 || limit.rlim_cur == RLIM_INFINITY)
        return unlimited;
    const size_t used = bytesIn("/proc/self/status", "VmData:");
    return limit.rlim_cur - std::min<size_t>(used, limit.rlim_cur);
}

std::string gigabytes(size_t bytes)
{
    char text[32];
    std::snprintf(text, sizeof text, "%.1f GB", std::max(double(bytes) / 1e9, 0.1));
    return text;
}

} // namespace

TooLittleMemory::TooLittleMemory(size_t missing)
    : ModelError("There is too little memory" +
                 (missing > 0 ? ": " + gigabytes(missing) + " more are needed" : "") +
                 ". Close other programs, or choose a smaller model.")
{
}

size_t availableMemory()
{
    return std::min(bytesIn("/proc/meminfo", "MemAvailable:"), leftByLimit());
}

// The system promises more than it has, and ends programs that believe it.
void requireMemory(size_t bytes)
{
    if (const size_t available = availableMemory(); bytes > available)
        throw TooLittleMemory(bytes - available);
}

std::shared_ptr<std::byte> hugeMemory(size_t bytes)
{
    requireMemory(bytes);
    constexpr size_t page = size_t(1) << 21;
    const size_t size = (bytes + page - 1) / page * page + page; // the first whole page may begin later
    void *address = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (address == MAP_FAILED)
        throw TooLittleMemory(size);
    madvise(address, size, MADV_HUGEPAGE);
    const auto start = reinterpret_cast<size_t>(address);
    auto *first = reinterpret_cast<std::byte *>((start + page - 1) / page * page);
    return {first, [=](std::byte *) { munmap(address, size); }};
}

} // namespace tindrel::compute

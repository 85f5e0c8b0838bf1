#include "compute/program/huge_memory.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <limits>
#include <optional>
#include <sstream>
#include <string>
#include <sys/mman.h>
#include <sys/resource.h>

namespace tindrel::compute
{

namespace
{

constexpr size_t unlimited = std::numeric_limits<size_t>::max();

// From a file of the system, in which it follows that name: "MemAvailable:   1234 kB".
std::optional<size_t> numberIn(const std::filesystem::path &path, const std::string &name = {})
{
    std::ifstream file(path);
    size_t number = 0;
    for (std::string line; std::getline(file, line);)
        if (line.starts_with(name) && std::istringstream(line.substr(name.size())) >> number)
            return number;
    return std::nullopt;
}

size_t leftByMachine()
{
    const auto kilobytes = numberIn("/proc/meminfo", "MemAvailable:");
    return kilobytes ? *kilobytes * 1024 : unlimited;
}

size_t leftByLimit()
{
    rlimit limit{};
    if (getrlimit(RLIMIT_DATA, &limit) != 0 || limit.rlim_cur == RLIM_INFINITY)
        return unlimited;
    const size_t used = numberIn("/proc/self/status", "VmData:").value_or(0) * 1024;
    return limit.rlim_cur - std::min<size_t>(used, limit.rlim_cur);
}

// A container or a session may have less than the machine. Files that the system merely keeps count as free.
size_t leftByGroups()
{
    const std::filesystem::path all = "/sys/fs/cgroup";
    const std::string own = "0::/";
    std::ifstream groups("/proc/self/cgroup");
    std::string group;
    while (std::getline(groups, group) && !group.starts_with(own)) {
    }
    if (!groups)
        return unlimited;
    size_t left = unlimited;
    for (std::filesystem::path folder = all / group.substr(own.size());; folder = folder.parent_path()) {
        if (const auto limit = numberIn(folder / "memory.max")) {
            const size_t kept = numberIn(folder / "memory.stat", "active_file ").value_or(0) +
                                numberIn(folder / "memory.stat", "inactive_file ").value_or(0);
            const size_t used = numberIn(folder / "memory.current").value_or(0);
            left = std::min(left, *limit - std::min(*limit, used - std::min(used, kept)));
        }
        if (folder == all)
            return left;
    }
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
    return std::min({leftByMachine(), leftByLimit(), leftByGroups()});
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

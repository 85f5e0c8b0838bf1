#include "compute/program/huge_memory.h"

#include "compute/error.h"

#include <sys/mman.h>

namespace tindrel::compute
{

std::shared_ptr<std::byte> hugeMemory(size_t bytes)
{
    constexpr size_t page = size_t(1) << 21;
    const size_t size = (bytes + page - 1) / page * page + page; // the first whole page may begin later
    void *address = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (address == MAP_FAILED)
        throw ModelError("there is too little memory. Close other programs, or choose a smaller model.");
    madvise(address, size, MADV_HUGEPAGE);
    const auto start = reinterpret_cast<size_t>(address);
    auto *first = reinterpret_cast<std::byte *>((start + page - 1) / page * page);
    return {first, [=](std::byte *) { munmap(address, size); }};
}

} // namespace tindrel::compute

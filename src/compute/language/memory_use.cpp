/*
 * Keeps one count of memory for the whole process behind a mutex, and hands out weight memory that
 * takes itself off that count at its end.
 */
#include "compute/language/memory_use.h"

#include "compute/program/huge_memory.h"

#include <algorithm>
#include <mutex>

namespace tindrel::compute
{

static std::mutex mutex;
static MemoryUse use;

MemoryUse MemoryUse::now()
{
    const std::lock_guard lock(mutex);
    return use;
}

MemoryUse operator-(const MemoryUse &a, const MemoryUse &b)
{
    return {a.activeMemory - b.activeMemory, a.cacheMemory - b.cacheMemory, a.peakMemory - b.peakMemory};
}

void countMemory(int64_t active, int64_t cache)
{
    const std::lock_guard lock(mutex);
    use.activeMemory += active;
    use.cacheMemory += cache;
    use.peakMemory = std::max(use.peakMemory, use.activeMemory);
}

std::shared_ptr<std::byte> weightMemory(size_t bytes)
{
    const std::shared_ptr<std::byte> memory = hugeMemory(bytes);
    countMemory(int64_t(bytes));
    // The deleter holds the block's real owner, so the block lasts as long as this pointer's
    // copies do.
    return {memory.get(), [memory, bytes](std::byte *) { countMemory(-int64_t(bytes)); }};
}

} // namespace tindrel::compute

#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

namespace tindrel::compute
{

// What language models hold in memory at one moment, in bytes.
struct MemoryUse {
    int64_t activeMemory = 0;
    int64_t cacheMemory = 0; // kept for reuse
    int64_t peakMemory = 0;  // the most that was ever active

    static MemoryUse now(); // from any thread
    bool operator==(const MemoryUse &) const = default;
};

MemoryUse operator-(const MemoryUse &a, const MemoryUse &b);

// So much of what is given back is kept for reuse.
inline constexpr int64_t cacheLimit = 20 << 20;

// Counts what is taken (or given back, if negative).
void countMemory(int64_t active, int64_t cache = 0);

// Memory for weights, which counts as long as it lives.
std::shared_ptr<std::byte> weightMemory(size_t bytes);

} // namespace tindrel::compute

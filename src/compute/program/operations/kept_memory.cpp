#include "compute/program/operations/kept_memory.h"

#include <algorithm>
#include <c10/core/CPUAllocator.h>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <new>
#include <sys/mman.h>
#include <unordered_map>
#include <utility>
#include <vector>

namespace tindrel::compute
{

namespace
{

constexpr size_t smallest = size_t(1) << 20; // below, the usual allocator keeps memory itself
constexpr size_t page = size_t(1) << 21;

// Never destroyed: the tensor library frees memory until the very end of the process.
std::mutex &mutex = *new std::mutex;
std::unordered_map<void *, size_t> &sizes = *new std::unordered_map<void *, size_t>; // of all large blocks
std::vector<void *> &kept = *new std::vector<void *>;

// The tensor library gives back the address only.
void giveBack(void *data)
{
    const std::lock_guard lock(mutex);
    if (sizes.count(data))
        kept.push_back(data);
    else
        std::free(data);
}

void *takeKept(size_t size)
{
    const auto fits = [size](void *data) { return sizes[data] >= size && sizes[data] / 2 <= size; };
    const auto found = std::find_if(kept.begin(), kept.end(), fits);
    if (found == kept.end())
        return nullptr;
    void *result = *found;
    kept.erase(found);
    return result;
}

void *takeLarge(size_t size)
{
    const std::lock_guard lock(mutex);
    if (void *data = takeKept(size))
        return data;
    const size_t rounded = (size + page - 1) / page * page;
    void *data = std::aligned_alloc(page, rounded);
    if (data) {
        madvise(data, rounded, MADV_HUGEPAGE);
        sizes[data] = rounded;
    }
    return data;
}

void *takeSmall(size_t size)
{
    constexpr size_t alignment = 64;
    return std::aligned_alloc(alignment, (size / alignment + 1) * alignment);
}

// Overrides what the tensor library 1 or 2 declares: to the first, allocating is constant; only the second copies.
class KeepingAllocator final : public c10::Allocator
{
public:
    c10::DataPtr allocate(size_t size) { return std::as_const(*this).allocate(size); }
    c10::DataPtr allocate(size_t size) const
    {
        void *data = size < smallest ? takeSmall(size) : takeLarge(size);
        if (!data)
            throw std::bad_alloc();
        return {data, data, giveBack, c10::Device(c10::DeviceType::CPU)};
    }

    c10::DeleterFnPtr raw_deleter() const { return giveBack; }
    void copy_data(void *to, const void *from, size_t size) const { std::memcpy(to, from, size); }
};

} // namespace

void keepMemory()
{
    static KeepingAllocator allocator;
    c10::SetCPUAllocator(&allocator);
}

void releaseMemory()
{
    const std::lock_guard lock(mutex);
    for (void *data : kept) {
        sizes.erase(data);
        std::free(data);
    }
    kept.clear();
}

} // namespace tindrel::compute

#pragma once

#include <cstddef>
#include <memory>

namespace tindrel::compute
{

// What programs can have without others being pushed out, in bytes.
size_t availableMemory();

// Zeroed memory in large pages: with small ones, the first touch of each costs more than the arithmetic on
// it. Throws ModelError when the machine has no more.
std::shared_ptr<std::byte> hugeMemory(size_t bytes);

} // namespace tindrel::compute

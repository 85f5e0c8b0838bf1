#pragma once

#include "compute/error.h"

#include <cstddef>
#include <memory>

namespace tindrel::compute
{

// Nothing is wrong with the model, but the machine has no room for it now.
class TooLittleMemory : public ModelError
{
public:
    explicit TooLittleMemory(size_t missing = 0); // bytes, where that is known
};

// What this process can have without others being pushed out, in bytes. Limits of its own count too.
size_t availableMemory();

// For who will take it piece by piece. Throws TooLittleMemory.
void requireMemory(size_t bytes);

// Zeroed memory in large pages: with small ones, the first touch of each costs more than the arithmetic on
// it. Throws TooLittleMemory.
std::shared_ptr<std::byte> hugeMemory(size_t bytes);

} // namespace tindrel::compute

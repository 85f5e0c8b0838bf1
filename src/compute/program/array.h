#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <numeric>
#include <string>
#include <vector>

// Kept to C++17: the tensor library's headers don't compile as C++20.

namespace tindrel::compute
{

using Sizes = std::vector<int64_t>;

// The types that values have while a program runs. Narrower stored types are widened on loading;
// shortReal is bfloat16, in which the inputs of large products may be kept.
enum class Kind : uint8_t { real, shortReal, integer, boolean, text };

// float, int64_t and bool are what the elements of the kinds are in memory.
inline size_t elementSize(Kind kind)
{
    return kind == Kind::integer ? 8 : kind == Kind::real ? 4 : kind == Kind::shortReal ? 2 : 1;
}

inline int64_t elementCount(const Sizes &shape)
{
    return std::accumulate(shape.begin(), shape.end(), int64_t(1), std::multiplies<int64_t>());
}

// Numbers in memory, which may belong to somebody else.
struct Array {
    Kind kind = Kind::real;
    Sizes shape;
    Sizes strides; // in elements; none if row-major
    std::shared_ptr<void> data;
    std::string text = {}; // of kind text

    int64_t count() const { return elementCount(shape); }
    size_t bytes() const { return size_t(count()) * elementSize(kind); }
    float *reals() const { return static_cast<float *>(data.get()); }
    int64_t *integers() const { return static_cast<int64_t *>(data.get()); }
    bool *booleans() const { return static_cast<bool *>(data.get()); }
};

// Each argument by name; a tuple has several values.
using Arguments = std::map<std::string, std::vector<Array>>;

} // namespace tindrel::compute

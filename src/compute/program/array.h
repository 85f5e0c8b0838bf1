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

// The types that values have while a program runs. Narrower stored types are widened on loading.
enum class Kind : uint8_t { real, integer, boolean, text };

// float, int64_t and bool are what the elements of the kinds are in memory.
inline size_t elementSize(Kind kind)
{
    return kind == Kind::real ? sizeof(float) : kind == Kind::integer ? sizeof(int64_t) : sizeof(bool);
}

inline int64_t elementCount(const std::vector<int64_t> &shape)
{
    return std::accumulate(shape.begin(), shape.end(), int64_t(1), std::multiplies<int64_t>());
}

// A value inside a program: row-major, shared, never changed once it has been computed.
struct Array {
    Kind kind = Kind::real;
    std::vector<int64_t> shape;
    std::shared_ptr<void> data;
    std::string text; // of kind text

    int64_t count() const { return elementCount(shape); }
    size_t bytes() const { return size_t(count()) * elementSize(kind); }
    float *reals() const { return static_cast<float *>(data.get()); }
    int64_t *integers() const { return static_cast<int64_t *>(data.get()); }
    bool *booleans() const { return static_cast<bool *>(data.get()); }
};

// Each argument by name; a tuple has several values.
using Arguments = std::map<std::string, std::vector<Array>>;

} // namespace tindrel::compute

#pragma once

#include "compute/model.h"

#include <cstddef>
#include <initializer_list>
#include <span>
#include <stdexcept>
#include <string>

namespace tindrel::compute
{

// Throws std::invalid_argument for negative sizes and for more elements than memory can hold.
size_t valueCount(const Shape &shape);
std::string describe(const Shape &shape); // "[2 × 4]", with "?" for sizes that vary
Tensor zeros(const Shape &shape);
Tensor filled(const Shape &shape, float value);

// One after the other along `axis`; the other dimensions must agree.
Tensor concatenate(std::span<const Tensor *const> tensors, size_t axis);
Tensor concatenate(std::initializer_list<const Tensor *> tensors, size_t axis);
Tensor repeated(const Tensor &tensor, size_t times); // along the first axis
Tensor row(const Tensor &tensor, size_t index);      // one entry of the first axis, which stays

void requireSameShape(const Tensor &a, const Tensor &b);

// f(a, b) for each pair of elements.
template <typename Function>
Tensor elementwise(const Tensor &a, const Tensor &b, Function &&f)
{
    requireSameShape(a, b);
    Tensor result = a;
    for (size_t i = 0; i < b.values.size(); ++i)
        result.values[i] = f(a.values[i], b.values[i]);
    return result;
}

struct Weighted {
    double weight;
    const Tensor &tensor;
};
Tensor weightedSum(std::initializer_list<Weighted> terms);

} // namespace tindrel::compute

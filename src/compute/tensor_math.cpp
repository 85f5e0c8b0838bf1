/*
 * Builds, joins, cuts and adds tensors, each a shape with a flat list of values in which the last
 * axis runs fastest. valueCount() turns a shape into a length and refuses impossible ones, so new
 * tensors get their size through it. Shapes that don't fit together end in std::invalid_argument,
 * with describe() wording the shapes.
 */
#include "compute/tensor_math.h"

#include <algorithm>
#include <limits>
#include <numeric>

namespace tindrel::compute
{

std::string describe(const Shape &shape)
{
    std::string text;
    // A size of -1 is shown as unknown: {1, -1, 64} becomes [1 × ? × 64].
    for (const int64_t size : shape)
        text += (text.empty() ? "" : " × ") + (size == -1 ? "?" : std::to_string(size));
    return "[" + text + "]";
}

size_t valueCount(const Shape &shape)
{
    constexpr size_t most = std::numeric_limits<ptrdiff_t>::max() / sizeof(float);
    size_t count = 1;
    for (const int64_t size : shape) {
        // Dividing before multiplying keeps count from overflowing. A shape without axes counts 1
        // value, and a size of 0 makes the count 0.
        if (size < 0 || (size > 0 && count > most / static_cast<size_t>(size)))
            throw std::invalid_argument("No tensor can have the shape " + describe(shape));
        count *= static_cast<size_t>(size);
    }
    return count;
}

Tensor zeros(const Shape &shape)
{
    return filled(shape, 0);
}

Tensor filled(const Shape &shape, float value)
{
    return {shape, std::vector<float>(valueCount(shape), value)};
}

Tensor concatenate(std::span<const Tensor *const> tensors, size_t axis)
{
    if (tensors.empty())
        throw std::invalid_argument("There is nothing to join");
    Shape shape = tensors.front()->shape;
    if (axis >= shape.size())
        throw std::invalid_argument("A tensor of shape " + describe(shape) + " has no axis " +
                                    std::to_string(axis));
    // This axis grows as tensors are added: {2, 3} and {2, 5} joined along axis 1 take it from 0
    // to 3 to 8.
    shape[axis] = 0;
    for (const Tensor *tensor : tensors) {
        Shape rest = tensor->shape;
        // Copying the running size leaves the joined axis out of the comparison. With another
        // number of axes, the index might not exist, and the shapes differ anyway.
        if (rest.size() == shape.size())
            rest[axis] = shape[axis];
        if (rest != shape)
            throw std::invalid_argument("Tensors of shapes " + describe(tensors.front()->shape) + " and " +
                                        describe(tensor->shape) + " can't be joined");
        shape[axis] += tensor->shape[axis];
    }

    Tensor result{shape, {}};
    result.values.reserve(valueCount(shape));
    // The product of the axes before the joined one, or 1 for axis 0. In the example above, 2
    // blocks each take 3 values from the first tensor, then 5 from the second.
    const size_t blocks = valueCount(Shape(shape.begin(), shape.begin() + static_cast<ptrdiff_t>(axis)));
    for (size_t block = 0; block < blocks; ++block)
        for (const Tensor *tensor : tensors) {
            const size_t length = tensor->values.size() / blocks;
            const auto begin = tensor->values.begin() + static_cast<ptrdiff_t>(block * length);
            result.values.insert(result.values.end(), begin, begin + static_cast<ptrdiff_t>(length));
        }
    return result;
}

Tensor concatenate(std::initializer_list<const Tensor *> tensors, size_t axis)
{
    return concatenate(std::span(tensors.begin(), tensors.size()), axis);
}

Tensor repeated(const Tensor &tensor, size_t times)
{
    // Lengthens the first axis: {1, 4} three times gives {3, 4}. Zero times throws, as there is
    // nothing to join.
    return concatenate(std::vector<const Tensor *>(times, &tensor), 0);
}

Tensor row(const Tensor &tensor, size_t index)
{
    // Also turns away tensors with no rows, which keeps the division below from dividing by 0.
    if (tensor.shape.empty() || index >= static_cast<size_t>(tensor.shape.front()))
        throw std::invalid_argument("A tensor of shape " + describe(tensor.shape) + " has no row " +
                                    std::to_string(index));
    const size_t length = tensor.values.size() / static_cast<size_t>(tensor.shape.front());
    const auto begin = tensor.values.begin() + static_cast<ptrdiff_t>(index * length);
    Tensor result{tensor.shape, {begin, begin + static_cast<ptrdiff_t>(length)}};
    // The axis stays, with size 1: row 1 of {3, 4} holds values 4 to 7 in shape {1, 4}.
    result.shape.front() = 1;
    return result;
}

void requireSameShape(const Tensor &a, const Tensor &b)
{
    // Shape and values are separate fields, so both are compared before a caller indexes one
    // tensor by the other's length.
    if (a.shape != b.shape || a.values.size() != b.values.size())
        throw std::invalid_argument("Tensors of shapes " + describe(a.shape) + " and " + describe(b.shape) +
                                    " can't be combined");
}

Tensor weightedSum(std::initializer_list<Weighted> terms)
{
    if (terms.size() == 0)
        throw std::invalid_argument("There is nothing to add");
    Tensor result = zeros(terms.begin()->tensor.shape);
    for (const auto &[weight, tensor] : terms) {
        // The first term is checked too, which catches values that don't fill their own shape.
        requireSameShape(result, tensor);
        const auto factor = static_cast<float>(weight);
        for (size_t i = 0; i < result.values.size(); ++i)
            result.values[i] += factor * tensor.values[i];
    }
    return result;
}

} // namespace tindrel::compute

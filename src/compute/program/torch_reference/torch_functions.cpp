/*
 * Runs tensor operations of ATen on shaped lists of floats and returns the results in the same
 * form. Arguments are copied into tensors, an operator or a short chain of them is called, and the
 * result is copied out in row-major order. Nothing is kept between calls.
 */
#include "compute/program/torch_reference/torch_functions.h"

#include <ATen/ATen.h>

namespace tindrel::compute::torch
{

namespace
{

// from_blob only borrows the vector's memory, so the clone gives the tensor its own. The product
// of the shape must equal the number of values, as nothing here checks it.
at::Tensor tensor(const Numbers &numbers)
{
    return at::from_blob(const_cast<float *>(numbers.values.data()), numbers.shape).clone();
}

Numbers numbers(const at::Tensor &tensor)
{
    // Results of permute and slice are views with strides of their own; read straight through,
    // their memory would give numbers in the wrong order or from outside the slice.
    const at::Tensor dense = tensor.contiguous();
    const float *first = dense.data_ptr<float>();
    return {dense.sizes().vec(), {first, first + dense.numel()}};
}

} // namespace

Numbers normals(std::vector<int64_t> shape, uint64_t seed)
{
    return numbers(at::randn(shape, at::make_generator<at::CPUGeneratorImpl>(seed)));
}

Numbers convolve(const Numbers &x, const Numbers &weight, const Numbers &bias, const Convolution &how)
{
    // The arguments after the dilations say that the convolution isn't transposed and has no
    // output padding, with one zero for each stride.
    return numbers(at::convolution(tensor(x), tensor(weight), tensor(bias), how.strides, how.padding,
                                   how.dilations, false, std::vector<int64_t>(how.strides.size(), 0),
                                   how.groups));
}

Numbers groupNorm(const Numbers &x, int64_t groups, const Numbers &gamma, const Numbers &beta, double epsilon)
{
    return numbers(at::group_norm(tensor(x), groups, tensor(gamma), tensor(beta), epsilon));
}

Numbers layerNorm(const Numbers &x, const Numbers &gamma, const Numbers &beta, double epsilon)
{
    return numbers(at::layer_norm(tensor(x), {x.shape.back()}, tensor(gamma), tensor(beta), epsilon));
}

Numbers silu(const Numbers &x)
{
    return numbers(at::silu(tensor(x)));
}
Numbers gelu(const Numbers &x)
{
    return numbers(at::gelu(tensor(x)));
}
Numbers add(const Numbers &x, const Numbers &y)
{
    return numbers(tensor(x) + tensor(y));
}
Numbers multiply(const Numbers &x, const Numbers &y)
{
    return numbers(tensor(x) * tensor(y));
}

Numbers transpose(const Numbers &x, std::vector<int64_t> axes)
{
    return numbers(tensor(x).permute(axes));
}

Numbers slice(const Numbers &x, int64_t axis, int64_t first, int64_t last)
{
    return numbers(tensor(x).slice(axis, first, last));
}

Numbers attend(const Numbers &queries, const Numbers &keys, const Numbers &values, double scale)
{
    const at::Tensor scores = at::matmul(tensor(queries), tensor(keys).transpose(-1, -2)) * scale;
    return numbers(at::matmul(at::softmax(scores, -1), tensor(values)));
}

} // namespace tindrel::compute::torch

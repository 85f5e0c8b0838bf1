#pragma once

#include <cstdint>
#include <vector>

// The tensor library's own functions, as judges of what our kernels compute.

namespace tindrel::compute::torch
{

struct Numbers {
    std::vector<int64_t> shape;
    std::vector<float> values;
};

Numbers normals(std::vector<int64_t> shape, uint64_t seed);

struct Convolution {
    std::vector<int64_t> strides, padding, dilations; // padding on both sides of each dimension
    int64_t groups = 1;
};
Numbers convolve(const Numbers &x, const Numbers &weight, const Numbers &bias, const Convolution &how);

Numbers groupNorm(const Numbers &x, int64_t groups, const Numbers &gamma, const Numbers &beta,
                  double epsilon);
Numbers layerNorm(const Numbers &x, const Numbers &gamma, const Numbers &beta,
                  double epsilon); // last dimension
Numbers silu(const Numbers &x);
Numbers gelu(const Numbers &x);
Numbers add(const Numbers &x, const Numbers &y);
Numbers multiply(const Numbers &x, const Numbers &y);
Numbers transpose(const Numbers &x, std::vector<int64_t> axes);
Numbers slice(const Numbers &x, int64_t axis, int64_t first, int64_t last);

// [batch, heads, tokens, channels]
Numbers attend(const Numbers &queries, const Numbers &keys, const Numbers &values, double scale);

} // namespace tindrel::compute::torch

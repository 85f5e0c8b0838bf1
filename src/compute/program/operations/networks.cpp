#include "compute/program/operations/call.h"

#include <cmath>

namespace tindrel::compute
{

namespace
{

// The tensor library pads evenly and by half the kernel at most; what else is wanted is added beforehand.
at::Tensor padUnevenly(const at::Tensor &x, const Sizes &kernel, const Sizes &padding, Sizes &even,
                       double value)
{
    Sizes uneven;
    for (size_t i = padding.size(); i > 0; i -= 2)
        uneven.insert(uneven.end(), {padding[i - 2], padding[i - 1]});
    bool isEven = true;
    for (size_t i = 0; i < padding.size(); i += 2)
        isEven = isEven && padding[i] == padding[i + 1] && 2 * padding[i] <= kernel.at(i / 2);
    even.assign(padding.size() / 2, 0);
    if (!isEven)
        return at::constant_pad_nd(x, uneven, value);
    for (size_t i = 0; i < even.size(); i++)
        even[i] = padding[2 * i];
    return x;
}

// Those with a constant kernel are prepared ahead and never come here.
Results convolution(const Call &call)
{
    const at::Tensor weight = call.tensor("weight");
    const Sizes kernel(weight.sizes().begin() + 2, weight.sizes().end());
    const Sizes one(kernel.size(), 1), none(2 * kernel.size(), 0);
    const Sizes padding = call.text("pad_type", "valid") == "valid" ? none : call.integers("pad");
    Sizes even;
    const at::Tensor x = padUnevenly(call.tensor("x"), kernel, padding, even, 0);
    return {at::convolution(x, weight, call.optionalTensor("bias"), call.integers("strides", one), even,
                            call.integers("dilations", one), false, Sizes(kernel.size(), 0),
                            call.integer("groups", 1))};
}

// Computed without padding, then cut: so every way to give the padding or the output's shape works.
Results transposedConvolution(const Call &call)
{
    const at::Tensor x = call.tensor("x"), weight = call.tensor("weight");
    const size_t axes = size_t(weight.dim() - 2);
    const Sizes one(axes, 1), zero(axes, 0);
    const Sizes strides = call.integers("strides", one), dilations = call.integers("dilations", one);
    at::Tensor result = at::convolution(x, weight, call.optionalTensor("bias"), strides, zero, dilations,
                                        true, zero, call.integer("groups", 1));
    const std::string type = call.text("pad_type", "valid");
    Sizes padding = type == "custom" ? call.integers("pad", Sizes(2 * axes, 0)) : Sizes(2 * axes, 0);
    const Sizes wanted = call.integers("output_shape", {});
    for (size_t i = 0; i < axes; i++) {
        const int64_t axis = int64_t(i) + 2;
        const int64_t full = result.size(axis);
        int64_t size = full - padding.at(2 * i) - padding.at(2 * i + 1);
        if (type == "same" || type == "same_lower") {
            size = x.size(axis) * strides[i];
            const int64_t cut = std::max<int64_t>(full - size, 0);
            padding[2 * i] = type == "same" ? cut / 2 : cut - cut / 2;
        }
        if (!wanted.empty())
            size = wanted.at(wanted.size() - axes + i);
        if (padding[2 * i] + size > full) { // beyond what any input reaches there is only the bias
            Sizes more(2 * (axes - i), 0);
            more.back() = padding[2 * i] + size - full;
            const at::Tensor bias =
                call.has("bias") ? call.tensor("bias") : at::zeros({result.size(1)}, at::kFloat);
            Sizes shape(size_t(result.dim()), 1);
            shape[1] = -1;
            const at::Tensor shift = bias.view(shape);
            result = at::constant_pad_nd(result - shift, more) + shift;
        }
        result = result.narrow(axis, padding[2 * i], size);
    }
    return {result};
}

Results linear(const Call &call)
{
    return {at::linear(call.tensor("x"), call.tensor("weight"), call.optionalTensor("bias"))};
}

Results matrixProduct(const Call &call)
{
    at::Tensor x = call.tensor("x"), y = call.tensor("y");
    if (call.flag("transpose_x") && x.dim() > 1)
        x = x.transpose(-1, -2);
    if (call.flag("transpose_y") && y.dim() > 1)
        y = y.transpose(-1, -2);
    return {at::matmul(x, y)};
}

Results einsum(const Call &call)
{
    return {at::einsum(call.text("equation", ""), call.tensors("values"))};
}
Results softmax(const Call &call)
{
    return {at::softmax(call.tensor("x"), call.integer("axis", -1))};
}

Results batchNorm(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    return {at::batch_norm(x, call.optionalTensor("gamma"), call.optionalTensor("beta"), call.tensor("mean"),
                           call.tensor("variance"), false, 0, call.real("epsilon", 1e-5), false)};
}

Results instanceNorm(const Call &call)
{
    return {at::instance_norm(call.tensor("x"), call.optionalTensor("gamma"), call.optionalTensor("beta"), {},
                              {}, true, 0, call.real("epsilon", 1e-5), false)};
}

// On any axes; gamma and beta have the shape of these axes.
Results layerNorm(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    Sizes axes = call.integers("axes", {-1}), shape(size_t(x.dim()), 1);
    for (int64_t &axis : axes) {
        axis = wrapAxis(axis, x.dim());
        shape[size_t(axis)] = x.size(axis);
    }
    const at::Tensor centred = x - x.mean(axes, true);
    at::Tensor result =
        centred * at::rsqrt((centred * centred).mean(axes, true) + call.real("epsilon", 1e-5));
    if (call.has("gamma"))
        result = result * call.tensor("gamma").reshape(shape);
    if (call.has("beta"))
        result = result + call.tensor("beta").reshape(shape);
    return {result};
}

Results l2Norm(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    Sizes axes;
    for (int64_t i = std::max<int64_t>(x.dim() - 3, 0); i < x.dim(); i++)
        axes.push_back(i);
    return {x * at::rsqrt((x * x).sum(axes, true) + call.real("epsilon", 1e-6))};
}

struct Window {
    at::Tensor x;
    Sizes kernel, strides, padding;
};

Window window(const Call &call, double outside, const at::Tensor &x)
{
    Window result{x, call.integers("kernel_sizes"), {}, {}};
    const Sizes one(result.kernel.size(), 1);
    result.strides = call.integers("strides", one);
    const Sizes padding = call.integers("pad", Sizes(2 * one.size(), 0));
    result.x = padUnevenly(result.x, result.kernel, padding, result.padding, outside);
    return result;
}

Window window(const Call &call, double outside)
{
    return window(call, outside, call.tensor("x"));
}

Results maximumPool(const Call &call)
{
    const Window w = window(call, -INFINITY);
    const bool ceil = call.flag("ceil_mode");
    if (w.kernel.size() == 1)
        return {at::max_pool1d(w.x, w.kernel, w.strides, w.padding, 1, ceil)};
    return {w.kernel.size() == 2 ? at::max_pool2d(w.x, w.kernel, w.strides, w.padding, 1, ceil)
                                 : at::max_pool3d(w.x, w.kernel, w.strides, w.padding, 1, ceil)};
}

at::Tensor averages(const Window &w, const at::Tensor &x, bool ceil)
{
    if (w.kernel.size() == 1)
        return at::avg_pool1d(x, w.kernel, w.strides, w.padding, ceil);
    return w.kernel.size() == 2 ? at::avg_pool2d(x, w.kernel, w.strides, w.padding, ceil)
                                : at::avg_pool3d(x, w.kernel, w.strides, w.padding, ceil);
}

Results averagePool(const Call &call)
{
    const Window w = window(call, 0);
    const bool ceil = call.flag("ceil_mode");
    const at::Tensor result = averages(w, w.x, ceil);
    if (!call.flag("exclude_padding_from_average"))
        return {result};
    const Window inside = window(call, 0, at::ones_like(call.tensor("x")));
    return {result / averages(inside, inside.x, ceil)}; // by the share of each window that isn't padding
}

Results attention(const Call &call)
{
    const at::Tensor query = call.tensor("query"), key = call.tensor("key");
    at::Tensor scores = at::matmul(query, key.transpose(-1, -2)) / std::sqrt(double(query.size(-1)));
    if (call.has("attn_mask")) {
        const at::Tensor mask = call.tensor("attn_mask");
        scores = mask.scalar_type() == at::kBool ? scores.masked_fill(at::logical_not(mask), -INFINITY)
                                                 : scores + mask;
    }
    return {at::matmul(at::softmax(scores, -1), call.tensor("value"))};
}

} // namespace

const OperationTable &networkOperations()
{
    static const OperationTable table{
        {"avg_pool", averagePool}, {"batch_norm", batchNorm},
        {"conv", convolution},     {"conv_transpose", transposedConvolution},
        {"einsum", einsum},        {"instance_norm", instanceNorm},
        {"l2_norm", l2Norm},       {"layer_norm", layerNorm},
        {"linear", linear},        {"matmul", matrixProduct},
        {"max_pool", maximumPool}, {"scaled_dot_product_attention", attention},
        {"softmax", softmax},
    };
    return table;
}

} // namespace tindrel::compute

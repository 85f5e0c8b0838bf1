#include "compute/program/operations/call.h"

namespace tindrel::compute
{

namespace
{

// The tensor library pads evenly; the rest is added beforehand.
at::Tensor padUnevenly(const at::Tensor &x, const Sizes &padding, Sizes &even, double value)
{
    Sizes uneven;
    for (size_t i = padding.size(); i > 0; i -= 2)
        uneven.insert(uneven.end(), {padding[i - 2], padding[i - 1]});
    bool isEven = true;
    for (size_t i = 0; i < padding.size(); i += 2)
        isEven = isEven && padding[i] == padding[i + 1];
    even.assign(padding.size() / 2, 0);
    if (!isEven)
        return at::constant_pad_nd(x, uneven, value);
    for (size_t i = 0; i < even.size(); i++)
        even[i] = padding[2 * i];
    return x;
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
    if (call.flag("transpose_x"))
        x = x.transpose(-1, -2);
    if (call.flag("transpose_y"))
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

Window window(const Call &call, double outside)
{
    Window result{call.tensor("x"), call.integers("kernel_sizes"), {}, {}};
    const Sizes one(result.kernel.size(), 1);
    result.strides = call.integers("strides", one);
    const Sizes padding = call.integers("pad", Sizes(2 * one.size(), 0));
    result.x = padUnevenly(result.x, padding, result.padding, outside);
    return result;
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

Results averagePool(const Call &call)
{
    const Window w = window(call, 0);
    const bool ceil = call.flag("ceil_mode"), all = !call.flag("exclude_padding_from_average");
    if (w.kernel.size() == 1)
        return {at::avg_pool1d(w.x, w.kernel, w.strides, w.padding, ceil, all)};
    return {w.kernel.size() == 2 ? at::avg_pool2d(w.x, w.kernel, w.strides, w.padding, ceil, all)
                                 : at::avg_pool3d(w.x, w.kernel, w.strides, w.padding, ceil, all)};
}

} // namespace

const OperationTable &networkOperations()
{
    static const OperationTable table{
        {"avg_pool", averagePool},
        {"batch_norm", batchNorm},
        {"conv_transpose", transposedConvolution},
        {"einsum", einsum},
        {"instance_norm", instanceNorm},
        {"l2_norm", l2Norm},
        {"layer_norm", layerNorm},
        {"linear", linear},
        {"matmul", matrixProduct},
        {"max_pool", maximumPool},
        {"softmax", softmax},
    };
    return table;
}

} // namespace tindrel::compute

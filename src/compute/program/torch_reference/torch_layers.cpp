/*
 * Computes the common layers of image networks, making each parameter when a layer first needs it.
 * A layer's name plus ".weight" or ".bias" is the key in a shared map, and the shapes follow from
 * the input and the wanted outputs. The larger blocks, resnet and upsampled, are put together from
 * the smaller ones, so everything goes through parameter().
 */
#include "compute/program/torch_reference/torch_layers.h"

#include "unet-model/unet_writer.h"

#include <cmath>

namespace tindrel::compute::torch
{

using at::Tensor;

// The shape counts only on the first request; later ones get the stored tensor whatever shape they
// name. The returned reference stays valid while other parameters are added, because std::map
// doesn't move its elements.
const Tensor &Layers::parameter(const std::string &name, at::IntArrayRef shape)
{
    Tensor &result = m_parameters[name];
    if (!result.defined()) {
        std::vector<float> values = madeUpParameter(name, shape.vec());
        // `values` ends with this block, so the tensor needs a copy of its own.
        result = at::from_blob(values.data(), shape).clone();
        if (shape.size() == 4)
            result = result.contiguous(at::MemoryFormat::ChannelsLast); // twice as fast as the usual layout
    }
    return result;
}

Tensor Layers::conv(const Tensor &x, const std::string &layer, int64_t outputs, int64_t kernel,
                    int64_t stride)
{
    // With stride 1, a padding of kernel / 2 keeps height and width for odd kernels: 1 for a
    // kernel of 3, 0 for one of 1.
    return at::conv2d(x, parameter(layer + ".weight", {outputs, x.size(1), kernel, kernel}),
                      parameter(layer + ".bias", {outputs}), stride, kernel / 2);
}

Tensor Layers::linear(const Tensor &x, const std::string &layer, int64_t outputs, bool hasBias)
{
    return at::linear(x, parameter(layer + ".weight", {outputs, x.size(-1)}),
                      hasBias ? parameter(layer + ".bias", {outputs}) : Tensor());
}

Tensor Layers::groupNorm(const Tensor &x, const std::string &layer, int64_t groups)
{
    return at::group_norm(x, groups, parameter(layer + ".weight", {x.size(1)}),
                          parameter(layer + ".bias", {x.size(1)}), 1e-5);
}

Tensor Layers::layerNorm(const Tensor &x, const std::string &layer)
{
    const int64_t width = x.size(-1);
    return at::layer_norm(x, {width}, parameter(layer + ".weight", {width}),
                          parameter(layer + ".bias", {width}), 1e-5);
}

Tensor Layers::attend(const Tensor &queries, const Tensor &keys, const Tensor &values, int64_t heads,
                      const std::optional<Tensor> &mask)
{
    const int64_t batch = queries.size(0), tokens = queries.size(1), width = queries.size(2),
                  size = width / heads;
    // Moves the heads into the batch: [batch, tokens, width] becomes [batch * heads, tokens,
    // size]. The width must be divisible by `heads`. The -1 lets keys and values have another
    // number of tokens than the queries.
    const auto split = [&](const Tensor &t) {
        return t.view({batch, -1, heads, size}).transpose(1, 2).reshape({batch * heads, -1, size});
    };
    Tensor scores = at::bmm(split(queries), split(keys).transpose(1, 2)).mul_(1 / std::sqrt(double(size)));
    if (mask)
        scores += *mask;
    const Tensor result = at::bmm(at::softmax(scores, -1), split(values));
    return result.view({batch, heads, tokens, size}).transpose(1, 2).reshape({batch, tokens, width});
}

Tensor Layers::resnet(const Tensor &x, const std::string &name, int64_t outputs, int64_t groups,
                      const std::optional<Tensor> &time)
{
    Tensor h = conv(at::silu(groupNorm(x, name + ".norm1", groups)), name + ".conv1", outputs, 3);
    // Gives one number for each row and channel, which is added alike to all pixels.
    if (time)
        h = h + linear(*time, name + ".time_emb_proj", outputs).view({-1, outputs, 1, 1});
    h = conv(at::silu(groupNorm(h, name + ".norm2", groups)), name + ".conv2", outputs, 3);
    // The input can be added directly only if the channels agree; otherwise a convolution with
    // kernel 1 brings them to `outputs`.
    return (x.size(1) == outputs ? x : conv(x, name + ".conv_shortcut", outputs, 1)) + h;
}

Tensor Layers::upsampled(const Tensor &x, const std::string &layer)
{
    return conv(at::upsample_nearest2d(x, {2 * x.size(2), 2 * x.size(3)}), layer, x.size(1), 3);
}

} // namespace tindrel::compute::torch

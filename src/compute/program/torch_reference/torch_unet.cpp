/*
 * Runs a denoising U-Net on plain arrays. The public run turns the timesteps, and for some
 * networks the pooled text and size values, into one time embedding, then hands over to the
 * Implementation's run. That goes down the levels while pushing intermediate results on a stack,
 * through the middle, and up again while popping them. Parameters stay in the Implementation
 * between runs, so only the first run has to make them.
 */
#include "compute/program/torch_reference/torch_unet.h"

#include "compute/program/torch_reference/torch_layers.h"

#include <cmath>

namespace tindrel::compute::torch
{

using at::Tensor;

namespace
{

Tensor tensor(const Numbers &numbers)
{
    return at::from_blob(const_cast<float *>(numbers.values.data()), numbers.shape);
}

// Cosines and sines of each number.
Tensor waves(const Tensor &numbers, int64_t width)
{
    // The width must be even. Frequencies fall from 1 towards 1/10000: a width of 4 gives 1 and
    // 0.01, and so two cosines followed by two sines.
    const int64_t half = width / 2;
    const Tensor frequencies = at::exp(at::arange(half, at::kFloat) * (-std::log(10000.0) / double(half)));
    const Tensor angles = numbers.unsqueeze(-1) * frequencies;
    // Joins the waves of a row: [rows] becomes [rows, width], and [rows, ids] becomes [rows, ids *
    // width].
    return at::cat({at::cos(angles), at::sin(angles)}, -1).view({numbers.size(0), -1});
}

} // namespace

// Inherits the parameter map of Layers. A run may add to that map and briefly changes `sizes`, so
// two threads must not run the same Unet at once.
struct Unet::Implementation : Layers {
    UnetSizes sizes;

    Tensor embedding(const Tensor &x, const std::string &name)
    {
        const int64_t width = 4 * sizes.channels[0];
        return linear(at::silu(linear(x, name + ".linear_1", width)), name + ".linear_2", width);
    }

    // Queries come from x, keys and values from `context`; passing the same tensor twice makes it
    // self-attention. The result has the shape of x.
    Tensor attention(const Tensor &x, const Tensor &context, const std::string &name, int64_t heads)
    {
        const int64_t width = x.size(2);
        const Tensor seen =
            attend(linear(x, name + ".to_q", width, false), linear(context, name + ".to_k", width, false),
                   linear(context, name + ".to_v", width, false), heads);
        return linear(seen, name + ".to_out.0", width);
    }

    Tensor transformer(const Tensor &x, const Tensor &context, const std::string &name, size_t level)
    {
        const int64_t width = x.size(1), heads = sizes.heads[level];
        // Callers needn't ask whether a level attends: with 0 heads the input passes through, and
        // no parameters are made for it.
        if (heads == 0)
            return x;
        Tensor h = conv(groupNorm(x, name + ".norm"), name + ".proj_in", width, 1);
        // Pixels become tokens, [rows, width, h, w] to [rows, h * w, width]; the view after the
        // loop turns them back.
        h = h.permute({0, 2, 3, 1}).reshape({x.size(0), -1, width});
        for (int64_t i = 0; i < sizes.depths[level]; i++) {
            const std::string block = name + ".transformer_blocks." + std::to_string(i);
            const Tensor normed = layerNorm(h, block + ".norm1");
            h = h + attention(normed, normed, block + ".attn1", heads);
            h = h + attention(layerNorm(h, block + ".norm2"), context, block + ".attn2", heads);
            // A gated layer: the 8 * width outputs are cut into two halves of 4 * width, and the
            // second, after gelu, scales the first.
            const auto halves =
                linear(layerNorm(h, block + ".norm3"), block + ".ff.net.0.proj", 8 * width).chunk(2, -1);
            h = h + linear(halves[0] * at::gelu(halves[1]), block + ".ff.net.2", width);
        }
        h = h.view({x.size(0), x.size(2), x.size(3), width}).permute({0, 3, 1, 2});
        return x + conv(h, name + ".proj_out", width, 1);
    }

    Tensor run(const Tensor &sample, const Tensor &time, const Tensor &context)
    {
        const size_t levels = sizes.channels.size();
        Tensor x = conv(sample, "conv_in", sizes.channels[0], 3);
        // Pushes and pops must balance. Four levels push 1 + 4 * 2 + 3 = 12 tensors, and the way
        // up pops 4 * 3.
        std::vector<Tensor> skips{x};
        for (size_t level = 0; level < levels; level++) {
            const std::string name = "down_blocks." + std::to_string(level);
            for (int i = 0; i < 2; i++) {
                x = resnet(x, name + ".resnets." + std::to_string(i), sizes.channels[level], 32, time);
                x = transformer(x, context, name + ".attentions." + std::to_string(i), level);
                skips.push_back(x);
            }
            if (level + 1 < levels) {
                x = conv(x, name + ".downsamplers.0.conv", x.size(1), 3, 2);
                skips.push_back(x);
            }
        }
        const int64_t deepest = sizes.channels.back();
        x = resnet(x, "mid_block.resnets.0", deepest, 32, time);
        x = middle(x, context);
        x = resnet(x, "mid_block.resnets.1", deepest, 32, time);
        for (size_t level = levels; level-- > 0;) {
            const std::string name = "up_blocks." + std::to_string(levels - 1 - level);
            for (int i = 0; i < 3; i++) {
                // The skip must have the height and width of x. Halving rounds up, so a side of 65
                // would become 33 and return as 66; with four levels, sides must be multiples of
                // 8.
                x = resnet(at::cat({x, skips.back()}, 1), name + ".resnets." + std::to_string(i),
                           sizes.channels[level], 32, time);
                skips.pop_back();
                x = transformer(x, context, name + ".attentions." + std::to_string(i), level);
            }
            if (level > 0)
                x = upsampled(x, name + ".upsamplers.0.conv");
        }
        return conv(at::silu(groupNorm(x, "conv_norm_out")), "conv_out", 4, 3);
    }

    // Attends also where the deepest level doesn't.
    Tensor middle(const Tensor &x, const Tensor &context)
    {
        // transformer() reads the heads from `sizes`, so they are replaced for this one call. They
        // have to be put back, or the deepest level would attend on the way up as well.
        const int64_t heads = sizes.heads.back();
        sizes.heads.back() = heads > 0 ? heads : 8;
        const Tensor result = transformer(x, context, "mid_block.attentions.0", sizes.channels.size() - 1);
        sizes.heads.back() = heads;
        return result;
    }
};

// Three levels attend with 8 heads and the deepest with none. The id width of 0 turns the
// additional embedding off. Norms use 32 groups, so `channels` must be a multiple of 32.
Unet::Unet(int64_t channels)
    : Unet({{channels, 2 * channels, 4 * channels, 4 * channels}, {8, 8, 8, 0}, {1, 1, 1, 1}, 0})
{
}

Unet::Unet(UnetSizes sizes) : m(new Implementation)
{
    m->sizes = std::move(sizes);
}

// Defined here because unique_ptr needs the complete Implementation to delete it.
Unet::~Unet() = default;

Numbers Unet::run(const Numbers &sample, const Numbers &timesteps, const Numbers &context,
                  const Numbers &pooledText, const Numbers &timeIds)
{
    const at::InferenceMode noGradients;
    Tensor time = m->embedding(waves(tensor(timesteps), m->sizes.channels[0]), "time_embedding");
    // Without an id width, the pooled text and the size values aren't looked at, so their empty
    // defaults will do.
    if (m->sizes.timeIdWidth > 0)
        time = time +
               m->embedding(at::cat({tensor(pooledText), waves(tensor(timeIds), m->sizes.timeIdWidth)}, 1),
                            "add_embedding");
    // The same memory layout as the convolution weights have in Layers.
    const Tensor latents = tensor(sample).contiguous(at::MemoryFormat::ChannelsLast);
    // The time passes through silu once here, as the residual blocks only apply their linear layer
    // to it. The last contiguous() returns to row-major order, which the copy below relies on.
    const Tensor result = m->run(latents, at::silu(time), tensor(context)).contiguous();
    const float *first = result.data_ptr<float>();
    return {result.sizes().vec(), {first, first + result.numel()}};
}

} // namespace tindrel::compute::torch

#include "compute/program/torch_reference/torch_unet.h"

#include "unet-model/unet_writer.h"

#include <ATen/ATen.h>
#include <c10/core/CPUAllocator.h>
#include <cmath>
#include <map>

namespace tindrel::compute::torch
{

using at::Tensor;

struct Unet::Implementation {
    int64_t channels;
    std::map<std::string, Tensor> parameters; // made when they are first asked for

    const Tensor &parameter(const std::string &name, at::IntArrayRef shape, double offset, double scale)
    {
        Tensor &result = parameters[name];
        if (!result.defined()) {
            std::vector<float> values = madeUp(name, c10::multiply_integers(shape), offset, scale);
            result = at::from_blob(values.data(), shape).clone();
            if (shape.size() == 4)
                result =
                    result.contiguous(at::MemoryFormat::ChannelsLast); // twice as fast as the usual layout
        }
        return result;
    }

    const Tensor &weight(const std::string &layer, at::IntArrayRef shape)
    {
        const double inputs = double(c10::multiply_integers(shape)) / double(shape[0]);
        return parameter(layer + ".weight", shape, 0, std::sqrt(3 / inputs));
    }
    const Tensor &bias(const std::string &layer, int64_t size)
    {
        return parameter(layer + ".bias", {size}, 0, 0.1);
    }
    const Tensor &gain(const std::string &layer, int64_t size)
    {
        return parameter(layer + ".weight", {size}, 1, 0.1);
    }

    Tensor conv(const Tensor &x, const std::string &layer, int64_t outputs, int64_t kernel,
                int64_t stride = 1)
    {
        return at::conv2d(x, weight(layer, {outputs, x.size(1), kernel, kernel}), bias(layer, outputs),
                          stride, kernel / 2);
    }

    Tensor linear(const Tensor &x, const std::string &layer, int64_t outputs, bool hasBias = true)
    {
        return at::linear(x, weight(layer, {outputs, x.size(-1)}), hasBias ? bias(layer, outputs) : Tensor());
    }

    Tensor groupNorm(const Tensor &x, const std::string &layer, double epsilon)
    {
        return at::group_norm(x, 32, gain(layer, x.size(1)), bias(layer, x.size(1)), epsilon);
    }

    Tensor layerNorm(const Tensor &x, const std::string &layer)
    {
        return at::layer_norm(x, {x.size(-1)}, gain(layer, x.size(-1)), bias(layer, x.size(-1)), 1e-5);
    }

    Tensor timeEmbedding(const Tensor &timesteps)
    {
        const int64_t half = channels / 2;
        const Tensor frequencies =
            at::exp(at::arange(half, at::kFloat) * (-std::log(10000.0) / double(half)));
        const Tensor angles = timesteps.unsqueeze(1) * frequencies;
        const Tensor waves = at::cat({at::cos(angles), at::sin(angles)}, 1);
        const Tensor hidden = at::silu(linear(waves, "time_embedding.linear_1", 4 * channels));
        return at::silu(linear(hidden, "time_embedding.linear_2", 4 * channels));
    }

    Tensor residual(const Tensor &x, const Tensor &time, const std::string &name, int64_t outputs)
    {
        Tensor h = conv(at::silu(groupNorm(x, name + ".norm1", 1e-5)), name + ".conv1", outputs, 3);
        h = h + linear(time, name + ".time_emb_proj", outputs).view({-1, outputs, 1, 1});
        h = conv(at::silu(groupNorm(h, name + ".norm2", 1e-5)), name + ".conv2", outputs, 3);
        return (x.size(1) == outputs ? x : conv(x, name + ".conv_shortcut", outputs, 1)) + h;
    }

    Tensor attention(const Tensor &x, const Tensor &context, const std::string &name)
    {
        const int64_t batch = x.size(0), tokens = x.size(1), width = x.size(2), size = width / 8;
        const auto split = [&](const Tensor &t) {
            return t.view({batch, -1, 8, size}).transpose(1, 2).reshape({batch * 8, -1, size});
        };
        const Tensor q = split(linear(x, name + ".to_q", width, false));
        const Tensor k = split(linear(context, name + ".to_k", width, false));
        const Tensor v = split(linear(context, name + ".to_v", width, false));
        const Tensor scores = at::bmm(q, k.transpose(1, 2)).mul_(1 / std::sqrt(double(size)));
        const Tensor result = at::bmm(at::softmax(scores, -1), v);
        return linear(result.view({batch, 8, tokens, size}).transpose(1, 2).reshape({batch, tokens, width}),
                      name + ".to_out.0", width);
    }

    Tensor transformer(const Tensor &x, const Tensor &context, const std::string &name)
    {
        const int64_t width = x.size(1);
        const std::string block = name + ".transformer_blocks.0";
        Tensor h = conv(groupNorm(x, name + ".norm", 1e-6), name + ".proj_in", width, 1);
        h = h.permute({0, 2, 3, 1}).reshape({x.size(0), -1, width});
        const Tensor normed = layerNorm(h, block + ".norm1");
        h = h + attention(normed, normed, block + ".attn1");
        h = h + attention(layerNorm(h, block + ".norm2"), context, block + ".attn2");
        const auto halves =
            linear(layerNorm(h, block + ".norm3"), block + ".ff.net.0.proj", 8 * width).chunk(2, -1);
        h = h + linear(halves[0] * at::gelu(halves[1]), block + ".ff.net.2", width);
        h = h.view({x.size(0), x.size(2), x.size(3), width}).permute({0, 3, 1, 2});
        return x + conv(h, name + ".proj_out", width, 1);
    }

    Tensor run(const Tensor &sample, const Tensor &timesteps, const Tensor &context)
    {
        const int64_t levels[] = {channels, 2 * channels, 4 * channels, 4 * channels};
        const Tensor time = timeEmbedding(timesteps);
        Tensor x = conv(sample, "conv_in", levels[0], 3);
        std::vector<Tensor> skips{x};
        for (int level = 0; level < 4; level++) {
            const std::string name = "down_blocks." + std::to_string(level);
            for (int i = 0; i < 2; i++) {
                x = residual(x, time, name + ".resnets." + std::to_string(i), levels[level]);
                if (level < 3)
                    x = transformer(x, context, name + ".attentions." + std::to_string(i));
                skips.push_back(x);
            }
            if (level < 3) {
                x = conv(x, name + ".downsamplers.0.conv", levels[level], 3, 2);
                skips.push_back(x);
            }
        }
        x = residual(x, time, "mid_block.resnets.0", levels[3]);
        x = transformer(x, context, "mid_block.attentions.0");
        x = residual(x, time, "mid_block.resnets.1", levels[3]);
        for (int level = 3; level >= 0; level--) {
            const std::string name = "up_blocks." + std::to_string(3 - level);
            for (int i = 0; i < 3; i++) {
                x = residual(at::cat({x, skips.back()}, 1), time, name + ".resnets." + std::to_string(i),
                             levels[level]);
                skips.pop_back();
                if (level < 3)
                    x = transformer(x, context, name + ".attentions." + std::to_string(i));
            }
            if (level > 0) {
                x = at::upsample_nearest2d(x, {2 * x.size(2), 2 * x.size(3)});
                x = conv(x, name + ".upsamplers.0.conv", levels[level], 3);
            }
        }
        return conv(at::silu(groupNorm(x, "conv_norm_out", 1e-5)), "conv_out", 4, 3);
    }
};

Unet::Unet(int64_t channels) : m(new Implementation{channels, {}}) {}

Unet::~Unet() = default;

Numbers Unet::run(const Numbers &sample, const Numbers &timesteps, const Numbers &context)
{
    const at::InferenceMode noGradients;
    const auto tensor = [](const Numbers &numbers) {
        return at::from_blob(const_cast<float *>(numbers.values.data()), numbers.shape);
    };
    const Tensor latents = tensor(sample).contiguous(at::MemoryFormat::ChannelsLast);
    const Tensor result = m->run(latents, tensor(timesteps), tensor(context)).contiguous();
    const float *first = result.data_ptr<float>();
    return {result.sizes().vec(), {first, first + result.numel()}};
}

} // namespace tindrel::compute::torch

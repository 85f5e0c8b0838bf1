#include "unet-model/unet_writer.h"

#include "sample-model/program_writer.h"

#include <array>
#include <cmath>

namespace tindrel
{

namespace
{

using Value = ProgramWriter::Value;
using Shape = ProgramWriter::Shape;

constexpr int64_t groups = 32;
constexpr int64_t heads = 8;
constexpr int64_t batch = 2;
constexpr int64_t tokens = 77;

class UnetWriter
{
public:
    UnetWriter(const std::filesystem::path &folder, const UnetForm &form) : m_program(folder), m_form(form) {}

    void write()
    {
        const std::array levels{m_form.channels, 2 * m_form.channels, 4 * m_form.channels,
                                4 * m_form.channels};
        const Value sample = input("sample", {batch, 4, m_form.height, m_form.width});
        const Value timestep = input("timestep", {batch});
        m_context = input("encoder_hidden_states", {batch, m_form.contextSize, 1, tokens});
        m_time = m_program.unary("silu", timeEmbedding(timestep));

        Value x = conv(sample, "conv_in", levels[0], 3);
        std::vector<Value> skips{x};
        for (size_t level = 0; level < 4; level++) {
            const std::string name = "down_blocks." + std::to_string(level);
            for (int i = 0; i < 2; i++) {
                x = residual(x, name + ".resnets." + std::to_string(i), levels[level]);
                if (level < 3)
                    x = transformer(x, name + ".attentions." + std::to_string(i));
                skips.push_back(x);
            }
            if (level < 3) {
                x = conv(x, name + ".downsamplers.0.conv", levels[level], 3, 2);
                skips.push_back(x);
            }
        }
        x = residual(x, "mid_block.resnets.0", levels[3]);
        x = transformer(x, "mid_block.attentions.0");
        x = residual(x, "mid_block.resnets.1", levels[3]);
        for (size_t level = 4; level-- > 0;) {
            const std::string name = "up_blocks." + std::to_string(3 - level);
            for (int i = 0; i < 3; i++) {
                x = m_program.concat({x, skips.back()}, 1);
                skips.pop_back();
                x = residual(x, name + ".resnets." + std::to_string(i), levels[level]);
                if (level < 3)
                    x = transformer(x, name + ".attentions." + std::to_string(i));
            }
            if (level > 0)
                x = conv(enlarged(x), name + ".upsamplers.0.conv", levels[level], 3);
        }
        x = m_program.unary("silu", groupNorm(x, "conv_norm_out", 1e-5F));
        m_program.output("noise_pred", conv(x, "conv_out", 4, 3));
        m_program.finish();
    }

private:
    Value input(const std::string &name, const Shape &shape)
    {
        return m_program.input(name, shape, m_form.type);
    }

    Value constant(const std::vector<float> &numbers, const Shape &shape)
    {
        return m_program.weight(numbers, shape, m_form.type);
    }

    std::vector<float> gain(const std::string &layer, int64_t size) const
    {
        return madeUp(layer + ".weight", size, 1, 0.1);
    }
    std::vector<float> bias(const std::string &layer, int64_t size) const
    {
        return madeUp(layer + ".bias", size, 0, 0.1);
    }

    // Linear layers are convolutions with a kernel of 1 × 1.
    Value conv(const Value &x, const std::string &layer, int64_t channels, int64_t kernel, int64_t stride = 1,
               bool hasBias = true)
    {
        const int64_t inputs = x.shape[1] * kernel * kernel;
        const auto weight = madeUp(layer + ".weight", channels * inputs, 0, std::sqrt(3.0 / double(inputs)));
        const auto pad = static_cast<int32_t>(kernel / 2), step = static_cast<int32_t>(stride);
        ProgramWriter::Arguments arguments{
            {"dilations", std::vector<int32_t>{1, 1}},
            {"groups", 1},
            {"pad", std::vector<int32_t>{pad, pad, pad, pad}},
            {"pad_type", std::string("custom")},
            {"strides", std::vector<int32_t>{step, step}},
            {"weight", constant(weight, {channels, x.shape[1], kernel, kernel})},
            {"x", x}};
        if (hasBias)
            arguments.insert(arguments.begin(), {"bias", constant(bias(layer, channels), {channels})});
        return m_program.operation(
            "conv", arguments, {x.shape[0], channels, x.shape[2] / stride, x.shape[3] / stride}, m_form.type);
    }

    Value mean(const Value &x, const std::vector<int32_t> &axes)
    {
        Shape shape = x.shape;
        for (const int32_t axis : axes)
            shape[static_cast<size_t>(axis)] = 1;
        return m_program.operation("reduce_mean", {{"axes", axes}, {"keep_dims", true}, {"x", x}}, shape,
                                   m_form.type);
    }

    Value groupNorm(const Value &x, const std::string &layer, float epsilon)
    {
        const int64_t channels = x.shape[1];
        const Value grouped =
            m_program.reshape(x, {batch, groups, channels / groups, x.shape[2], x.shape[3]});
        const Value centred = m_program.binary("sub", grouped, mean(grouped, {2, 3, 4}));
        const Value variance = mean(m_program.unary("square", centred), {2, 3, 4});
        const Value deviation = m_program.unary("sqrt", m_program.binary("add", variance, epsilon));
        const Value normed = m_program.reshape(m_program.binary("real_div", centred, deviation), x.shape);
        const std::vector<float> zeros(static_cast<size_t>(channels), 0),
            ones(static_cast<size_t>(channels), 1);
        return m_program.operation("batch_norm",
                                   {{"beta", constant(bias(layer, channels), {channels})},
                                    {"epsilon", 0.0F},
                                    {"gamma", constant(gain(layer, channels), {channels})},
                                    {"mean", constant(zeros, {channels})},
                                    {"variance", constant(ones, {channels})},
                                    {"x", normed}},
                                   x.shape, m_form.type);
    }

    // The bias is added first, so it is stored divided by the gain.
    Value layerNorm(const Value &x, const std::string &layer)
    {
        const int64_t channels = x.shape[1];
        const Value centred = m_program.binary("sub", x, mean(x, {1}));
        const Value variance = mean(m_program.binary("mul", centred, centred), {1});
        const Value factor =
            m_program.operation("rsqrt", {{"epsilon", 1e-5F}, {"x", variance}}, variance.shape, m_form.type);
        const std::vector<float> gains = gain(layer, channels);
        std::vector<float> shifts = bias(layer, channels);
        for (size_t i = 0; i < shifts.size(); i++)
            shifts[i] /= gains[i];
        const Shape shape{1, channels, 1, 1};
        const Value normed = m_program.binary("mul", centred, factor);
        return m_program.binary("mul", m_program.binary("add", normed, constant(shifts, shape)),
                                constant(gains, shape));
    }

    Value timeEmbedding(const Value &timestep)
    {
        const int64_t size = m_form.channels / 2;
        std::vector<float> frequencies(static_cast<size_t>(size));
        for (size_t i = 0; i < frequencies.size(); i++)
            frequencies[i] = static_cast<float>(std::exp(-std::log(10000.0) * double(i) / double(size)));
        const Value column = m_program.operation(
            "expand_dims", {{"axes", std::vector<int32_t>{1}}, {"x", timestep}}, {batch, 1}, m_form.type);
        const Value angles = m_program.binary("mul", column, constant(frequencies, {1, size}));
        const Value waves =
            m_program.concat({m_program.unary("cos", angles), m_program.unary("sin", angles)}, 1);
        const Value x =
            m_program.operation("expand_dims", {{"axes", std::vector<int32_t>{2, 3}}, {"x", waves}},
                                {batch, 2 * size, 1, 1}, m_form.type);
        const Value hidden =
            m_program.unary("silu", conv(x, "time_embedding.linear_1", 4 * m_form.channels, 1));
        return conv(hidden, "time_embedding.linear_2", 4 * m_form.channels, 1);
    }

    Value residual(const Value &x, const std::string &name, int64_t channels)
    {
        Value h =
            conv(m_program.unary("silu", groupNorm(x, name + ".norm1", 1e-5F)), name + ".conv1", channels, 3);
        h = m_program.binary("add", h, conv(m_time, name + ".time_emb_proj", channels, 1));
        h = conv(m_program.unary("silu", groupNorm(h, name + ".norm2", 1e-5F)), name + ".conv2", channels, 3);
        return m_program.binary(
            "add", x.shape[1] == channels ? x : conv(x, name + ".conv_shortcut", channels, 1), h);
    }

    Value attention(const Value &x, const Value &context, const std::string &name)
    {
        const int64_t channels = x.shape[1];
        const Value q = conv(x, name + ".to_q", channels, 1, 1, false);
        const Value k = conv(context, name + ".to_k", channels, 1, 1, false);
        const Value v = conv(context, name + ".to_v", channels, 1, 1, false);
        const float scale = 1 / std::sqrt(static_cast<float>(channels / heads));
        return conv(m_form.hasSplitHeads ? attendByHead(q, k, v, scale) : attendWhole(q, k, v, scale),
                    name + ".to_out.0", channels, 1);
    }

    Value softmax(const Value &x, int axis)
    {
        return m_program.operation("softmax", {{"axis", axis}, {"x", x}}, x.shape, m_form.type);
    }

    Value product(const Value &x, const Value &y, bool transposeX, bool transposeY, const Shape &shape)
    {
        return m_program.operation(
            "matmul", {{"transpose_x", transposeX}, {"transpose_y", transposeY}, {"x", x}, {"y", y}}, shape,
            m_form.type);
    }

    Value attendWhole(const Value &q, const Value &k, const Value &v, float scale)
    {
        const int64_t channels = q.shape[1], size = channels / heads, queries = q.shape[3], keys = k.shape[3];
        const Value qs = m_program.reshape(q, {batch, heads, size, queries});
        const Value ks = m_program.reshape(k, {batch, heads, size, keys});
        const Value vs = m_program.reshape(v, {batch, heads, size, keys});
        const Value scores =
            m_program.binary("mul", product(qs, ks, true, false, {batch, heads, queries, keys}), scale);
        const Value result = product(vs, softmax(scores, 3), false, true, {batch, heads, size, queries});
        return m_program.reshape(result, q.shape);
    }

    Value einsum(const Value &x, const Value &y, const Shape &shape)
    {
        return m_program.operation(
            "einsum", {{"equation", std::string("nchw,nwhu->nchu")}, {"values", std::vector{x, y}}}, shape,
            m_form.type);
    }

    Value attendByHead(const Value &q, const Value &k, const Value &v, float scale)
    {
        const int64_t size = q.shape[1] / heads, queries = q.shape[3], keys = k.shape[3];
        const Value turned = m_program.transpose(k, {0, 3, 2, 1});
        std::vector<Value> results;
        for (int64_t head = 0; head < heads; head++) {
            const int64_t first = head * size, last = first + size;
            const Value scores = einsum(m_program.slice(turned, 3, first, last),
                                        m_program.slice(q, 1, first, last), {batch, keys, 1, queries});
            const Value weights = softmax(m_program.binary("mul", scores, scale), 1);
            results.push_back(einsum(m_program.slice(v, 1, first, last), weights, {batch, size, 1, queries}));
        }
        return m_program.concat(results, 1);
    }

    Value feedForward(const Value &x, const std::string &name)
    {
        const int64_t channels = x.shape[1];
        const Value both = conv(x, name + ".net.0.proj", 8 * channels, 1);
        const Shape half{batch, 4 * channels, 1, x.shape[3]};
        const std::vector<Value> halves = m_program.operation(
            "split", {{"axis", 1}, {"num_splits", 2}, {"x", both}}, {half, half}, m_form.type);
        const Value gate = m_program.operation("gelu", {{"mode", std::string("EXACT")}, {"x", halves[1]}},
                                               half, m_form.type);
        return conv(m_program.binary("mul", halves[0], gate), name + ".net.2", channels, 1);
    }

    Value transformer(const Value &x, const std::string &name)
    {
        const std::string block = name + ".transformer_blocks.0";
        Value h = conv(groupNorm(x, name + ".norm", 1e-6F), name + ".proj_in", x.shape[1], 1);
        h = m_program.reshape(h, {batch, x.shape[1], 1, x.shape[2] * x.shape[3]});
        const Value normed = layerNorm(h, block + ".norm1");
        h = m_program.binary("add", attention(normed, normed, block + ".attn1"), h);
        h = m_program.binary("add", attention(layerNorm(h, block + ".norm2"), m_context, block + ".attn2"),
                             h);
        h = m_program.binary("add", feedForward(layerNorm(h, block + ".norm3"), block + ".ff"), h);
        return m_program.binary("add", conv(m_program.reshape(h, x.shape), name + ".proj_out", x.shape[1], 1),
                                x);
    }

    Value enlarged(const Value &x)
    {
        return m_program.operation("upsample_nearest_neighbor",
                                   {{"scale_factor_height", 2.0F}, {"scale_factor_width", 2.0F}, {"x", x}},
                                   {batch, x.shape[1], 2 * x.shape[2], 2 * x.shape[3]}, m_form.type);
    }

    ProgramWriter m_program;
    const UnetForm &m_form;
    Value m_context;
    Value m_time;
};

} // namespace

std::vector<float> madeUp(const std::string &name, int64_t count, double offset, double scale)
{
    uint64_t seed = 0xcbf29ce484222325;
    for (const unsigned char letter : name)
        seed = (seed ^ letter) * 0x100000001b3;
    std::vector<float> result(static_cast<size_t>(count));
    for (size_t i = 0; i < result.size(); i++) {
        uint64_t z = seed + (i + 1) * 0x9e3779b97f4a7c15;
        z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9;
        z = (z ^ (z >> 27)) * 0x94d049bb133111eb;
        z ^= z >> 31;
        result[i] = static_cast<float>(offset + scale * (static_cast<double>(z >> 40) / (1 << 23) - 1));
    }
    return result;
}

void writeUnet(const std::filesystem::path &folder, const UnetForm &form)
{
    UnetWriter(folder, form).write();
}

} // namespace tindrel

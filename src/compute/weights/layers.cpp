/*
 * Builds the layers of a network out of the operations of a program; nothing is computed here.
 * Values are laid out as batch, channels, height and width, and each operation is given the shape
 * of its result, so the shapes worked out here must agree with what it yields. The convolutions,
 * linear layers included, all go through convolved, and weights are asked for by the layer's name
 * with ".weight" or ".bias" behind it. Attention has two forms, chosen by attendsByHead.
 */
#include "compute/weights/layers.h"

#include "compute/error.h"

#include <cmath>

namespace tindrel::compute
{

using Value = Layers::Value;
using Shape = Layers::Shape;

namespace
{

// Added to the variance under the root, so an even input, whose variance is 0, doesn't lead to a
// division by zero.
constexpr float epsilon = 1e-5F;

// The test for less than 1 comes first, as a remainder by 0 is undefined. 320 channels pass with
// 32 groups and fail with 7.
void requireParts(int64_t channels, int64_t parts, const std::string &name)
{
    if (parts < 1 || channels % parts != 0)
        throw ModelError(name + ": " + std::to_string(channels) + " channels can't be divided by " +
                         std::to_string(parts));
}

} // namespace

// The number of channels read comes from x, so the weights must have the shape {channels, channels
// of x, kernel, kernel}. `padding` holds the height's before and after, then the width's.
Value Layers::convolved(const Value &x, const std::string &name, int64_t channels, int64_t kernel,
                        int64_t stride, const std::vector<int32_t> &padding, bool hasBias)
{
    const auto step = int32_t(stride);
    ProgramBuilder::Arguments arguments{
        {"dilations", std::vector<int32_t>{1, 1}},
        {"groups", 1},
        {"pad", padding},
        {"pad_type", std::string("custom")},
        {"strides", std::vector<int32_t>{step, step}},
        {"weight", parameter(name + ".weight", {channels, x.shape[1], kernel, kernel})},
        {"x", x}};
    if (hasBias)
        arguments.emplace_back("bias", parameter(name + ".bias", {channels}));
    // Axis 2 reads padding 0 and 1, axis 3 reads 2 and 3. A size of 64 with padding 0 and 1,
    // kernel 3 and stride 2 gives (65 - 3) / 2 + 1 = 32.
    const auto reach = [&](size_t axis) {
        const int64_t size = x.shape[axis] + padding[2 * axis - 4] + padding[2 * axis - 3];
        return (size - kernel) / stride + 1;
    };
    return program.operation("conv", arguments, {x.shape[0], channels, reach(2), reach(3)}, x.type);
}

// The padding keeps height and width for odd kernels: a kernel of 3 gets 1 on each side, and (64 +
// 2 - 3) / 1 + 1 is 64 again.
Value Layers::conv(const Value &x, const std::string &name, int64_t channels, int64_t kernel)
{
    return convolved(x, name, channels, kernel, 1, std::vector(4, int32_t((kernel - 1) / 2)));
}

// A kernel of 3 with stride 2. `before` and `after` apply to height and width alike and decide
// whether an even size is exactly halved.
Value Layers::downsampled(const Value &x, const std::string &name, int32_t before, int32_t after)
{
    return convolved(x, name, x.shape[1], 3, 2, {before, after, before, after});
}

// Repeats each pixel in a 2 × 2 square, then runs a convolution over the enlarged image with the
// channels unchanged.
Value Layers::upsampled(const Value &x, const std::string &name)
{
    const Value enlarged = program.operation(
        "upsample_nearest_neighbor", {{"scale_factor_height", 2.0F}, {"scale_factor_width", 2.0F}, {"x", x}},
        {x.shape[0], x.shape[1], 2 * x.shape[2], 2 * x.shape[3]}, x.type);
    return conv(enlarged, name, x.shape[1]);
}

// A convolution with a kernel of 1 is a matrix product over the channels at each position. It
// works for images as well as for rows of tokens with height 1.
Value Layers::linear(const Value &x, const std::string &name, int64_t channels, bool hasBias)
{
    return convolved(x, name, channels, 1, 1, {0, 0, 0, 0}, hasBias);
}

Value Layers::groupNorm(const Value &x, const std::string &name, int64_t groups)
{
    const int64_t channels = x.shape[1];
    requireParts(channels, groups, name);
    // 320 channels in 32 groups become {batch, 32, 10, height, width}. The mean over axes 2 to 4
    // is then one number for each group.
    const Value grouped = program.reshape(x, {x.shape[0], groups, channels / groups, x.shape[2], x.shape[3]});
    const auto mean = [&](const Value &of) { return program.reduce("reduce_mean", of, {2, 3, 4}); };
    const Value centred = program.binary("sub", grouped, mean(grouped));
    const Value variance = mean(program.unary("square", centred));
    const Value deviation = program.unary("sqrt", program.binary("add", variance, epsilon));
    const Value normed = program.reshape(program.binary("real_div", centred, deviation), x.shape);
    const auto repeated = [&](float number) { return std::vector<float>(size_t(channels), number); };
    // With mean 0, variance 1 and epsilon 0 the operation leaves the normed values as they are and
    // only applies scale and offset. These belong to single channels, not groups, so the original
    // shape has to be restored first.
    return program.operation("batch_norm",
                             {{"beta", parameter(name + ".bias", {channels})},
                              {"epsilon", 0.0F},
                              {"gamma", parameter(name + ".weight", {channels})},
                              {"mean", repeated(0)},
                              {"variance", repeated(1)},
                              {"x", normed}},
                             x.shape, x.type);
}

// Takes mean and variance over the channels of each position by itself, unlike groupNorm, which
// also takes them over the pixels.
Value Layers::layerNorm(const Value &x, const std::string &name)
{
    const auto mean = [&](const Value &of) { return program.reduce("reduce_mean", of, 1); };
    const Value centred = program.binary("sub", x, mean(x));
    const Value variance = mean(program.binary("mul", centred, centred));
    const Value factor =
        program.operation("rsqrt", {{"epsilon", epsilon}, {"x", variance}}, variance.shape, x.type);
    // Sizes of 1 let one scale and one offset for each channel spread over all positions.
    const Shape perChannel{1, x.shape[1], 1, 1};
    const Value scaled = program.binary("mul", program.binary("mul", centred, factor),
                                        parameter(name + ".weight", perChannel));
    return program.binary("add", scaled, parameter(name + ".bias", perChannel));
}

// The weights along `axis` add up to 1; the shape stays.
Value Layers::softmax(const Value &x, int axis)
{
    return program.operation("softmax", {{"axis", axis}, {"x", x}}, x.shape, x.type);
}

// Takes queries, keys and values as {batch, channels, 1, positions}. Keys and values must have the
// same number of positions, and the result has the shape of the queries.
Value Layers::attend(const Value &queries, const Value &keys, const Value &values, int64_t heads,
                     const std::optional<Value> &mask)
{
    requireParts(queries.shape[1], heads, "Attention");
    if (attendsByHead)
        return attendHeadByHead(queries, keys, values, heads);
    // 320 channels and 8 heads give a size of 40 for each head.
    const int64_t batch = queries.shape[0], size = queries.shape[1] / heads;
    const auto split = [&](const Value &x) { return program.reshape(x, {batch, heads, size, x.shape[3]}); };
    // Exactly one side is turned. Turning the first multiplies over the channels and gives queries
    // by keys; turning the second multiplies over the keys and gives channels by queries.
    const auto product = [&](const Value &x, const Value &y, bool isFirstTurned, const Shape &shape) {
        return program.operation(
            "matmul", {{"transpose_x", isFirstTurned}, {"transpose_y", !isFirstTurned}, {"x", x}, {"y", y}},
            shape, x.type);
    };
    const Value products =
        product(split(queries), split(keys), true, {batch, heads, queries.shape[3], keys.shape[3]});
    // Keeps the scores from growing with the size of a head; 64 channels give a factor of 0.125.
    Value scores = program.binary("mul", products, 1 / std::sqrt(float(size)));
    // Has to come before the softmax: a large negative number in the mask then becomes a weight
    // close to 0.
    if (mask)
        scores = program.binary("add", scores, *mask);
    // Axis 3 holds the keys, so the weights of each query add up to 1.
    const Value result =
        product(split(values), softmax(scores, 3), false, {batch, heads, size, queries.shape[3]});
    return program.reshape(result, queries.shape);
}

// Computes the same attention from slices, one head after the other, without a dimension for
// heads. attend has checked that the channels divide evenly; otherwise the last slice would reach
// past the end.
Value Layers::attendHeadByHead(const Value &queries, const Value &keys, const Value &values, int64_t heads)
{
    const int64_t batch = queries.shape[0], size = queries.shape[1] / heads;
    // Sums over w, the last axis of x and the second of y: {batch, keys, 1, size} and {batch,
    // size, 1, queries} give {batch, keys, 1, queries}.
    const auto product = [&](const Value &x, const Value &y, const Shape &shape) {
        return program.operation(
            "einsum", {{"equation", std::string("nchw,nwhu->nchu")}, {"values", std::vector{x, y}}}, shape,
            x.type);
    };
    // Puts the channels of the keys last, where the equation sums. The keys are now on axis 1, so
    // the softmax runs over that axis here and not over 3.
    const Value turned = program.transpose(keys, {0, 3, 2, 1});
    std::vector<Value> results;
    for (int64_t first = 0; first < queries.shape[1]; first += size) {
        const int64_t last = first + size;
        const Value scores =
            product(program.slice(turned, 3, first, last), program.slice(queries, 1, first, last),
                    {batch, keys.shape[3], 1, queries.shape[3]});
        const Value weights = softmax(program.binary("mul", scores, 1 / std::sqrt(float(size))), 1);
        results.push_back(
            product(program.slice(values, 1, first, last), weights, {batch, size, 1, queries.shape[3]}));
    }
    // The heads are joined in the order of their slices, which restores the channels of the
    // queries.
    return program.concat(results, 1);
}

// Two rounds of norm, activation and convolution, whose result is added to the input.
Value Layers::resnet(const Value &x, const std::string &name, int64_t channels, int64_t groups,
                     const std::optional<Value> &time)
{
    Value h = conv(program.unary("silu", groupNorm(x, name + ".norm1", groups)), name + ".conv1", channels);
    // The time is projected to the new number of channels, so it can only be added after the first
    // convolution.
    if (time)
        h = program.binary("add", h, linear(*time, name + ".time_emb_proj", channels));
    h = conv(program.unary("silu", groupNorm(h, name + ".norm2", groups)), name + ".conv2", channels);
    // The sum needs equal channels. If the number changes, say from 128 to 256, x is projected
    // first, and only then are weights named ".conv_shortcut" asked for.
    return program.binary("add", x.shape[1] == channels ? x : linear(x, name + ".conv_shortcut", channels),
                          h);
}

} // namespace tindrel::compute

/*
 * Builds the picture steps of the networks from single operations: each function adds them to the
 * program and returns the value that stands for their result. Pooling, enlarging and shuffling
 * state the shape of their result themselves, so that arithmetic has to agree with what the
 * operation yields.
 */
#include "layers.h"

namespace tindrel
{

using Value = ProgramWriter::Value;

// Windows of `size` pixels, `step` pixels apart.
static Value pooled(ProgramWriter &program, const char *operation, const Value &x, int size, int step,
                    ProgramWriter::Arguments arguments)
{
    // This padding makes each side exactly `step` times smaller, provided that `size - step` is
    // even and `step` divides the side. Size 7 and step 1 give a pad of 3, and the shape stays.
    const auto pad = (size - step) / 2;
    auto shape = x.shape;
    shape[2] /= step;
    shape[3] /= step;
    arguments.insert(arguments.end(), {{"ceil_mode", false},
                                       {"kernel_sizes", std::vector<int32_t>{size, size}},
                                       {"pad", std::vector<int32_t>{pad, pad, pad, pad}},
                                       {"pad_type", std::string("custom")},
                                       {"strides", std::vector<int32_t>{step, step}},
                                       {"x", x}});
    return program.operation(operation, arguments, shape, x.type);
}

Value averaged(ProgramWriter &program, const Value &x, int size, int step)
{
    // At the border the mean is taken over real pixels alone: a 3 × 3 window in a corner divides
    // by 4, not by 9, so edges don't darken.
    return pooled(program, "avg_pool", x, size, step, {{"exclude_padding_from_average", true}});
}

Value highest(ProgramWriter &program, const Value &x, int size, int step)
{
    return pooled(program, "max_pool", x, size, step, {});
}

Value enlarged(ProgramWriter &program, const Value &x, int factor)
{
    auto shape = x.shape;
    shape[2] *= factor;
    shape[3] *= factor;
    const auto scale = static_cast<float>(factor);
    return program.operation(
        "upsample_bilinear",
        {{"align_corners", false}, {"scale_factor_height", scale}, {"scale_factor_width", scale}, {"x", x}},
        shape, x.type);
}

Value shuffled(ProgramWriter &program, const Value &x, int factor)
{
    // The channels must be a multiple of `factor` squared: 12 channels and a factor of 2 give 3
    // channels at twice the height and width.
    return program.operation(
        "pixel_shuffle", {{"upscale_factor", factor}, {"x", x}},
        {x.shape[0], x.shape[1] / (factor * factor), x.shape[2] * factor, x.shape[3] * factor}, x.type);
}

Value isAbove(ProgramWriter &program, const Value &x, float limit)
{
    // A value equal to the limit gives 0. The cast turns the truth values into numbers that can be
    // multiplied as a mask.
    return program.cast(program.operation("greater", {{"x", x}, {"y", limit}}, x.shape, "bool"), "fp32");
}

Value limited(ProgramWriter &program, const Value &x)
{
    return program.binary("minimum", program.binary("maximum", x, 0.0F), 1.0F);
}

Value mixed(ProgramWriter &program, const Value &x, const Value &other, const Value &share)
{
    // Shares between 0 and 1 blend: at 0.25 the result is three quarters `x`.
    return program.binary("add", x, program.binary("mul", share, program.binary("sub", other, x)));
}

Value combined(ProgramWriter &program, const Value &x, std::span<const float> factors)
{
    const auto rows = x.shape[1];
    const auto columns = static_cast<int64_t>(factors.size()) / rows;
    const auto matrix = program.weight(factors, {rows, columns, 1, 1});
    // With the old channels moved to the first axis, the product broadcasts to [rows, columns,
    // height, width], and the sum over that axis leaves the new channels. This works for a batch
    // of one only. Three channels and nine factors give three new channels.
    const auto spread = program.reshape(x, {rows, 1, x.shape[2], x.shape[3]});
    return program.reduce("reduce_sum", program.binary("mul", spread, matrix), 0);
}

} // namespace tindrel

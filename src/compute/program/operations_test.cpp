/*
 * Checks operations one by one by running a small program for each and comparing its result with
 * numbers worked out beforehand. The examples stand in four tables, one for each test, and `check`
 * goes through a table: it declares the inputs an example uses, puts the call into a program text
 * with the expected type and shape, runs it and compares. A new case needs only a new entry in a
 * table. The inputs are small, so that each expected number can be followed on paper.
 */
#include "compute/program/small_program.h"

#include <cmath>

using namespace tindrel::compute;

namespace
{

// One operation with its inputs a and b, and what it must give; worked out by hand.
struct Example {
    // Pasted into the program as it stands, so it must call its inputs `a` and `b`; other
    // arguments are written out as constants.
    std::string call;
    // An input without values is not declared in the program.
    Tensor a, b;
    Tensor result;
    // The element type the program declares for the result. The inputs are always "fp32", so
    // operations on other types need constants in the call.
    std::string type = "fp32";
};

// These values must stand before the tables, which copy them: objects of one file are initialised
// in the order they are written.
const Tensor none;
const Tensor six{{2, 3}, {1, 2, 3, 4, 5, 6}};
// With only 0 and 4 in the row, an interpolated value shows its weight directly: 1 means a quarter
// of the way.
const Tensor row{{1, 1, 1, 2}, {0, 4}};
const Tensor square{{1, 1, 2, 2}, {1, 2, 3, 4}};

const std::vector<Example> elementwise{
    {"floor_div(x = a, y = b)", {{2}, {7, -7}}, {{1}, {2}}, {{2}, {3, -4}}},
    {"mod(x = a, y = b)", {{2}, {7, -7}}, {{1}, {3}}, {{2}, {1, 2}}},
    {"real_div(x = a, y = b)", {{2}, {7, -7}}, {{1}, {2}}, {{2}, {3.5, -3.5}}},
    {"pow(x = a, y = b)", {{2}, {2, 3}}, {{2}, {3, 2}}, {{2}, {8, 9}}},
    {"maximum(x = a, y = b)", {{2, 1}, {1, 5}}, {{2}, {2, 3}}, {{2, 2}, {2, 3, 5, 5}}},
    {"clip(alpha = fp32(0), beta = fp32(1), x = a)", {{3}, {-1, 0.5, 2}}, none, {{3}, {0, 0.5, 1}}},
    {"gelu(mode = string(\"EXACT\"), x = a)", {{2}, {1, -1}}, none, {{2}, {0.8413447F, -0.1586553F}}},
    {"gelu(mode = string(\"TANH_APPROXIMATION\"), x = a)",
     {{2}, {1, -1}},
     none,
     {{2}, {0.8411920F, -0.1588080F}}},
    {"gelu(mode = string(\"SIGMOID_APPROXIMATION\"), x = a)",
     {{2}, {1, -1}},
     none,
     {{2}, {0.8457958F, -0.1542042F}}},
    {"silu(x = a)", {{2}, {1, -1}}, none, {{2}, {0.7310586F, -0.2689414F}}},
    {"hard_swish(x = a)", {{3}, {1, -1, 4}}, none, {{3}, {2 / 3.0F, -1 / 3.0F, 4}}},
    {"sigmoid_hard(alpha = fp32(0x1p-1), beta = fp32(0x1p-1), x = a)",
     {{3}, {-2, 0.5, 2}},
     none,
     {{3}, {0, 0.75, 1}}},
    {"leaky_relu(alpha = fp32(0x1p-2), x = a)", {{2}, {-2, 3}}, none, {{2}, {-0.5, 3}}},
    {"prelu(alpha = b, x = a)",
     {{1, 2, 2}, {-1, -2, -3, 4}},
     {{2}, {1, 0.5}},
     {{1, 2, 2}, {-1, -2, -1.5, 4}}},
    {"rsqrt(epsilon = fp32(0), x = a)", {{2}, {4, 16}}, none, {{2}, {0.5, 0.25}}},
    {"inverse(epsilon = fp32(0), x = a)", {{2}, {4, -2}}, none, {{2}, {0.25, -0.5}}},
    {"cast(dtype = string(\"int32\"), x = a)", {{2}, {1.7F, -1.7F}}, none, {{2}, {1, -1}}, "int32"},
    {"greater_equal(x = a, y = b)", {{3}, {1, 2, 3}}, {{1}, {2}}, {{3}, {0, 1, 1}}, "bool"},
    {"select(a = a, b = b, cond = tensor<bool, [3]>([true, false, true]))",
     {{3}, {1, 2, 3}},
     {{1}, {9}},
     {{3}, {1, 9, 3}}},
};

// Negative positions, masks and kept dimensions are mixed on purpose with plain cases. In the
// first slice, -2 means column 1 and the end mask overrides the end 0, leaving 2 3. The second
// picks row 1, drops that dimension, and takes columns 0 and 2, so 4 6. The third runs backwards
// over whole rows. Constant padding of 1 0 0 1 adds a row above and a column on the right.
// `one_hot` takes its "on" value from `b` and has no `a`. A full reduction without kept dimensions
// has the shape {}, which still holds one value.
const std::vector<Example> moving{
    {"reshape(shape = tensor<int32, [2]>([3, -1]), x = a)", six, none, {{3, 2}, {1, 2, 3, 4, 5, 6}}},
    {"transpose(perm = tensor<int32, [2]>([1, 0]), x = a)", six, none, {{3, 2}, {1, 4, 2, 5, 3, 6}}},
    {"expand_dims(axes = tensor<int32, [2]>([0, -1]), x = a)", six, none, {{1, 2, 3, 1}, {1, 2, 3, 4, 5, 6}}},
    {"slice_by_index(begin = tensor<int32, [2]>([0, -2]), end = tensor<int32, [2]>([1, 0]), "
     "end_mask = tensor<bool, [2]>([false, true]), x = a)",
     six,
     none,
     {{1, 2}, {2, 3}}},
    {"slice_by_index(begin = tensor<int32, [2]>([1, 0]), end = tensor<int32, [2]>([0, 3]), "
     "squeeze_mask = tensor<bool, [2]>([true, false]), stride = tensor<int32, [2]>([1, 2]), x = a)",
     six,
     none,
     {{2}, {4, 6}}},
    {"slice_by_index(begin = tensor<int32, [2]>([0, 0]), begin_mask = tensor<bool, [2]>([true, true]), "
     "end = tensor<int32, [2]>([0, 0]), end_mask = tensor<bool, [2]>([true, true]), "
     "stride = tensor<int32, [2]>([1, -1]), x = a)",
     six,
     none,
     {{2, 3}, {3, 2, 1, 6, 5, 4}}},
    {"slice_by_size(begin = tensor<int32, [2]>([0, 1]), size = tensor<int32, [2]>([2, -1]), x = a)",
     six,
     none,
     {{2, 2}, {2, 3, 5, 6}}},
    {"concat(axis = int32(0), interleave = bool(true), values = (a, b))",
     six,
     {{2, 3}, {7, 8, 9, 10, 11, 12}},
     {{4, 3}, {1, 2, 3, 7, 8, 9, 4, 5, 6, 10, 11, 12}}},
    {"concat(axis = int32(-1), interleave = bool(false), values = (a, b))",
     six,
     {{2, 1}, {7, 8}},
     {{2, 4}, {1, 2, 3, 7, 4, 5, 6, 8}}},
    {"stack(axis = int32(1), values = (a, b))", {{2}, {1, 2}}, {{2}, {3, 4}}, {{2, 2}, {1, 3, 2, 4}}},
    {"tile(reps = tensor<int32, [2]>([1, 2]), x = a)", {{2, 1}, {1, 2}}, none, {{2, 2}, {1, 1, 2, 2}}},
    {"reverse(axes = tensor<int32, [1]>([0]), x = a)", six, none, {{2, 3}, {4, 5, 6, 1, 2, 3}}},
    {"gather(axis = int32(1), indices = tensor<int32, [2]>([-1, 0]), x = a)",
     six,
     none,
     {{2, 2}, {3, 1, 6, 4}}},
    {"gather(axis = int32(1), batch_dims = int32(1), indices = tensor<int32, [2, 1]>([2, 0]), x = a)",
     six,
     none,
     {{2, 1}, {3, 4}}},
    {"gather_nd(indices = tensor<int32, [2, 2]>([0, 1, 1, 2]), x = a)", six, none, {{2}, {2, 6}}},
    {"gather_along_axis(axis = int32(0), indices = tensor<int32, [1, 3]>([1, 0, 1]), x = a)",
     six,
     none,
     {{1, 3}, {4, 2, 6}}},
    {"band_part(lower = int32(0), upper = int32(-1), x = a)", six, none, {{2, 3}, {1, 2, 3, 0, 5, 6}}},
    {"cumsum(axis = int32(1), exclusive = bool(true), reverse = bool(true), x = a)",
     six,
     none,
     {{2, 3}, {5, 3, 0, 11, 6, 0}}},
    {"pad(mode = string(\"reflect\"), pad = tensor<int32, [2]>([2, 1]), x = a)",
     six,
     none,
     {{2, 6}, {3, 2, 1, 2, 3, 2, 6, 5, 4, 5, 6, 5}}},
    {"pad(mode = string(\"replicate\"), pad = tensor<int32, [2]>([1, 1]), x = a)",
     six,
     none,
     {{2, 5}, {1, 1, 2, 3, 3, 4, 4, 5, 6, 6}}},
    {"pad(constant_val = fp32(9), mode = string(\"constant\"), pad = tensor<int32, [4]>([1, 0, 0, 1]), x = "
     "a)",
     {{1, 2}, {1, 2}},
     none,
     {{2, 3}, {9, 9, 9, 1, 2, 9}}},
    {"one_hot(indices = tensor<int32, [2]>([2, 0]), off_value = fp32(0), on_value = b, one_hot_vector_size = "
     "int32(3))",
     none,
     {{1}, {5}},
     {{2, 3}, {0, 0, 5, 5, 0, 0}}},
    {"reduce_mean(axes = tensor<int32, [1]>([0]), keep_dims = bool(false), x = a)",
     six,
     none,
     {{3}, {2.5, 3.5, 4.5}}},
    {"reduce_argmax(axis = int32(1), keep_dims = bool(true), x = a)",
     {{2, 2}, {1, 2, 4, 3}},
     none,
     {{2, 1}, {1, 0}},
     "int32"},
    {"reduce_l2_norm(axes = tensor<int32, [1]>([-1]), keep_dims = bool(true), x = a)",
     {{2, 2}, {3, 4, 6, 8}},
     none,
     {{2, 1}, {5, 10}}},
    {"reduce_prod(axes = tensor<int32, [2]>([0, 1]), keep_dims = bool(false), x = a)",
     six,
     none,
     {{}, {720}}},
    {"reduce_log_sum_exp(axes = tensor<int32, [1]>([0]), keep_dims = bool(false), x = a)",
     {{2}, {0, 0}},
     none,
     {{}, {0.6931472F}}},
};

// The sampling modes differ in where output place i reads. For 2 elements stretched to 4,
// "DEFAULT" reads at i / 2, "UNALIGN_CORNERS" at (i + 0.5) / 2 - 0.5 and "OFFSET_CORNERS" at (i +
// 0.5) / 4, kept within 0 to 1; times 4 that gives the numbers below. The factor 0x1.8p+0 is 1.5,
// so 2 columns become 3. In `avg_pool` the first window holds padding and 3, and gives 3, not 1.5.
// `max_pool` has negative inputs because padding counted as 0 would win in the last three windows.
const std::vector<Example> images{
    {"resize_bilinear(sampling_mode = string(\"DEFAULT\"), target_size_height = int32(1), target_size_width "
     "= int32(4), x = a)",
     row,
     none,
     {{1, 1, 1, 4}, {0, 2, 4, 4}}},
    {"resize_bilinear(sampling_mode = string(\"UNALIGN_CORNERS\"), target_size_height = int32(1), "
     "target_size_width = int32(4), x = a)",
     row,
     none,
     {{1, 1, 1, 4}, {0, 1, 3, 4}}},
    {"resize_bilinear(sampling_mode = string(\"STRICT_ALIGN_CORNERS\"), target_size_height = int32(1), "
     "target_size_width = int32(3), x = a)",
     row,
     none,
     {{1, 1, 1, 3}, {0, 2, 4}}},
    {"resize_bilinear(sampling_mode = string(\"OFFSET_CORNERS\"), target_size_height = int32(1), "
     "target_size_width = int32(4), x = a)",
     row,
     none,
     {{1, 1, 1, 4}, {0.5, 1.5, 2.5, 3.5}}},
    {"upsample_bilinear(align_corners = bool(true), scale_factor_height = fp32(1), scale_factor_width = "
     "fp32(0x1.8p+0), x = a)",
     row,
     none,
     {{1, 1, 1, 3}, {0, 2, 4}}},
    {"upsample_bilinear(align_corners = bool(false), scale_factor_height = fp32(1), scale_factor_width = "
     "fp32(2), x = a)",
     row,
     none,
     {{1, 1, 1, 4}, {0, 1, 3, 4}}},
    {"upsample_nearest_neighbor(scale_factor_height = fp32(2), scale_factor_width = fp32(1), x = a)",
     square,
     none,
     {{1, 1, 4, 2}, {1, 2, 1, 2, 3, 4, 3, 4}}},
    {"upsample_nearest_neighbor(scale_factor_height = fp32(1), scale_factor_width = fp32(0x1.8p+0), x = a)",
     row,
     none,
     {{1, 1, 1, 3}, {0, 0, 4}}},
    {"pixel_shuffle(upscale_factor = int32(2), x = a)", {{1, 4, 1, 1}, {1, 2, 3, 4}}, none, square},
    {"pixel_unshuffle(downscale_factor = uint32(2), x = a)", square, none, {{1, 4, 1, 1}, {1, 2, 3, 4}}},
    {"depth_to_space(block_size = int32(2), x = a)",
     {{1, 8, 1, 1}, {1, 5, 2, 6, 3, 7, 4, 8}},
     none,
     {{1, 2, 2, 2}, {1, 2, 3, 4, 5, 6, 7, 8}}},
    {"space_to_depth(block_size = int32(2), x = a)",
     {{1, 2, 2, 2}, {1, 2, 3, 4, 5, 6, 7, 8}},
     none,
     {{1, 8, 1, 1}, {1, 5, 2, 6, 3, 7, 4, 8}}},
    {"crop(crop_height = tensor<int32, [2]>([1, 0]), crop_width = tensor<int32, [2]>([0, 1]), x = a)",
     square,
     none,
     {{1, 1, 1, 1}, {3}}},
    {"avg_pool(exclude_padding_from_average = bool(true), kernel_sizes = tensor<int32, [2]>([1, 2]), pad = "
     "tensor<int32, [4]>([0, 0, 1, 0]), "
     "pad_type = string(\"custom\"), strides = tensor<int32, [2]>([1, 1]), x = a)",
     {{1, 1, 1, 2}, {3, 5}},
     none,
     {{1, 1, 1, 2}, {3, 4}}},
    {"max_pool(kernel_sizes = tensor<int32, [2]>([2, 2]), pad_type = string(\"same\"), strides = "
     "tensor<int32, [2]>([1, 1]), x = a)",
     {{1, 1, 2, 2}, {-1, -2, -3, -4}},
     none,
     {{1, 1, 2, 2}, {-1, -2, -3, -4}}},
};

// Logarithms make the weights simple: 0 and log 3 have the exponentials 1 and 3, so 1/4 and 3/4.
// The masked attention sees just the first key and returns its value. `batch_norm` gives (1 - 3) /
// 2 * 2 + 1 = -1. The first `layer_norm` works across the two channels, turning 1 3 and 3 9 into
// -1 1 before scale and shift. `conv` doesn't flip its weights: 0 * 10 + 1 * 1 = 1, then 1 * 10 +
// 2 * 1 = 12. `conv_transpose` spreads 1 and 2 to 1 10 2 20, and its padding cuts one off each
// end.
const std::vector<Example> networks{
    {"softmax(axis = int32(0), x = a)", {{2, 1}, {0, std::log(3.0F)}}, none, {{2, 1}, {0.25, 0.75}}},
    {"matmul(transpose_x = bool(true), transpose_y = bool(false), x = a, y = b)",
     {{2, 1}, {1, 2}},
     {{2, 2}, {1, 2, 3, 4}},
     {{1, 2}, {7, 10}}},
    {"einsum(equation = string(\"nchw,nwhu->nchu\"), values = (a, b))",
     {{1, 2, 1, 2}, {1, 2, 3, 4}},
     {{1, 2, 1, 1}, {5, 6}},
     {{1, 2, 1, 1}, {17, 39}}},
    {"scaled_dot_product_attention(key = b, query = a, value = b)",
     {{1, 1, 1, 1}, {std::log(3.0F)}},
     {{1, 1, 2, 1}, {0, 1}},
     {{1, 1, 1, 1}, {0.75}}},
    {"scaled_dot_product_attention(attn_mask = tensor<bool, [1, 2]>([true, false]), key = b, query = a, "
     "value "
     "= b)",
     {{2, 1, 1}, {1, 2}},
     {{2, 2, 1}, {3, 4, 5, 6}},
     {{2, 1, 1}, {3, 5}}},
    {"linear(bias = tensor<fp32, [2]>([10, 20]), weight = tensor<fp32, [2, 3]>([1, 0, 0, 0, 1, 1]), x = a)",
     six,
     none,
     {{2, 2}, {11, 25, 14, 31}}},
    {"batch_norm(beta = tensor<fp32, [1]>([1]), epsilon = fp32(0), gamma = tensor<fp32, [1]>([2]), mean = "
     "tensor<fp32, [1]>([3]), "
     "variance = tensor<fp32, [1]>([4]), x = a)",
     square,
     none,
     {{1, 1, 2, 2}, {-1, 0, 1, 2}}},
    {"instance_norm(epsilon = fp32(0), x = a)",
     {{1, 2, 1, 2}, {1, 3, 10, 30}},
     none,
     {{1, 2, 1, 2}, {-1, 1, -1, 1}}},
    {"layer_norm(axes = tensor<int32, [1]>([1]), beta = tensor<fp32, [2]>([0, 1]), epsilon = fp32(0), gamma "
     "= tensor<fp32, [2]>([1, 2]), x = a)",
     {{1, 2, 1, 2}, {1, 3, 3, 9}},
     none,
     {{1, 2, 1, 2}, {-1, -1, 3, 3}}},
    {"layer_norm(axes = tensor<int32, [2]>([0, 1]), epsilon = fp32(0), x = a)",
     {{2, 2}, {1, 1, 3, 3}},
     none,
     {{2, 2}, {-1, -1, 1, 1}}},
    {"conv(pad = tensor<int32, [4]>([0, 0, 1, 0]), pad_type = string(\"custom\"), weight = b, x = a)",
     {{1, 1, 1, 2}, {1, 2}},
     {{1, 1, 1, 2}, {10, 1}},
     {{1, 1, 1, 2}, {1, 12}}},
    {"conv_transpose(pad = tensor<int32, [4]>([0, 0, 1, 1]), pad_type = string(\"custom\"), strides = "
     "tensor<int32, [2]>([1, 2]), "
     "weight = tensor<fp32, [1, 1, 1, 2]>([1, 10]), x = a)",
     {{1, 1, 1, 2}, {1, 2}},
     none,
     {{1, 1, 1, 2}, {10, 2}}},
};

void check(const std::vector<Example> &examples)
{
    for (const Example &example : examples) {
        // All examples of a table share one test, so a failure has to say which call it belongs
        // to.
        SCOPED_TRACE(example.call);
        std::string inputs;
        NamedTensors values;
        // The names here are both those declared in the program and the keys under which `run`
        // gets the values, so the two can't drift apart.
        for (const auto &[name, tensor] : {std::pair{"a", &example.a}, {"b", &example.b}}) {
            // Skips `none`, so a program declares just the inputs its call uses; the comma below
            // then depends on whether one was added before.
            if (tensor->values.empty())
                continue;
            inputs += (inputs.empty() ? "" : ", ") + typeText("fp32", tensor->shape) + " " + name;
            values[name] = *tensor;
        }
        // The expected shape is part of the program text, so an example states it twice over: as
        // the declared type of the result and in the tensor compared below.
        const SmallProgram program(inputs, typeText(example.type, example.result.shape) +
                                               " result = " + example.call + "[name = string(\"result\")];");
        // The tolerance leaves room for rounding in 32-bit floats and for expected numbers written
        // with seven digits; whole numbers and truth values are compared in the same way.
        expectNear(program.run(values), example.result, 1e-5F);
    }
}

TEST(Operations, WorkOnEachElement)
{
    check(elementwise);
}

TEST(Operations, MoveAndSumUp)
{
    check(moving);
}

TEST(Operations, ChangeImages)
{
    check(images);
}

TEST(Operations, OfNetworks)
{
    check(networks);
}

} // namespace

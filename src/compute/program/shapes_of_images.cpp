/*
 * Holds the shape rules for resizing, cropping, pooling, transposed convolution and the exchange
 * of channels for pixels. imageShapes ties them to the names of operations for resultShapes.
 * imageOf checks that the input has enough dimensions, after which the rules may index from either
 * end: resizing, cropping and shuffling change the last axes and keep the leading ones, while
 * pooling and transposed convolution count the spatial axes from index 2.
 */
#include "compute/program/shape_rules.h"

#include <algorithm>
#include <cmath>

namespace tindrel::compute
{

namespace
{

// This is only a lower limit. Rules that need an exact rank, such as pool and depthToSpace,
// compare it again.
const Sizes &imageOf(const Node &node, size_t dimensions)
{
    const Sizes &x = shapeOf(node, "x");
    require(x.size() >= dimensions, "an image has " + std::to_string(dimensions) +
                                        " dimensions at least, but the input has " +
                                        std::to_string(x.size()));
    return x;
}

// The shape is a copy, so the input's own stays as it was. It needs two axes at least, which
// callers get from imageOf.
Sizes withSize(Sizes shape, int64_t height, int64_t width)
{
    require(height >= 1 && width >= 1 && height <= INT32_MAX && width <= INT32_MAX,
            "an image can't have a size of " + std::to_string(width) + " × " + std::to_string(height));
    shape.end()[-2] = height;
    shape.end()[-1] = width;
    return shape;
}

std::vector<Sizes> resize(const Graph &graph, const Node &node)
{
    // A target that isn't given counts as 1.
    return {withSize(imageOf(node, 2), graph.integer(node, "target_size_height", 1),
                     graph.integer(node, "target_size_width", 1))};
}

std::vector<Sizes> enlarge(const Graph &graph, const Node &node)
{
    const Sizes &x = imageOf(node, 2);
    const auto scaled = [&](int64_t size, const char *factor) {
        // A factor is often a rounded fraction: 30 × 0.33333333 is 9.9999999, which would be cut
        // to 9 without this small addition and is 10 with it.
        constexpr double rounding = 1e-6;
        const double result = double(size) * double(graph.real(node, factor, 1)) + rounding;
        // The range is checked before the conversion, as turning a double that doesn't fit into an
        // integer is undefined. NaN fails the comparison too.
        require(result >= 0 && result <= INT32_MAX, '"' + std::string(factor) + "\" is out of range");
        // Shrinking leaves at least one pixel: a size of 1 with a factor of 0.5 stays 1.
        return std::max<int64_t>(int64_t(std::floor(result)), 1);
    };
    return {
        withSize(x, scaled(x.end()[-2], "scale_factor_height"), scaled(x.end()[-1], "scale_factor_width"))};
}

// Channels become pixels or the other way round, in blocks.
Sizes shuffled(const Graph &graph, const Node &node, const char *name, bool enlarges)
{
    constexpr int64_t largest = 1 << 15; // its square is still a number
    Sizes result = imageOf(node, 3);
    // A missing argument becomes 0 and is refused by the next check.
    const int64_t block = graph.integer(node, name, 0);
    require(block >= 1 && block <= largest,
            "the argument \"" + std::string(name) + "\" can't be " + std::to_string(block));
    // These are references into the result, so the changes below are made in place.
    int64_t &channels = result.end()[-3], &height = result.end()[-2], &width = result.end()[-1];
    // With blocks of 2, {1, 12, 8, 8} becomes {1, 3, 16, 16}, and the other branch leads back. The
    // divisions must leave no remainder, or elements would be lost.
    if (enlarges) {
        require(channels % (block * block) == 0, std::to_string(channels) + " channels have no blocks of " +
                                                     std::to_string(block) + " × " + std::to_string(block));
        channels /= block * block;
        height *= block;
        width *= block;
    } else {
        require(height % block == 0 && width % block == 0, "the image has no whole number of blocks");
        channels *= block * block;
        height /= block;
        width /= block;
    }
    return result;
}

// Three dimensions are enough here, so an image without a batch axis passes, unlike in
// depthToSpace.
std::vector<Sizes> pixelShuffle(const Graph &graph, const Node &node)
{
    return {shuffled(graph, node, "upscale_factor", true)};
}
std::vector<Sizes> pixelUnshuffle(const Graph &graph, const Node &node)
{
    return {shuffled(graph, node, "downscale_factor", false)};
}
std::vector<Sizes> depthToSpace(const Graph &graph, const Node &node)
{
    require(imageOf(node, 4).size() == 4, "the input should have 4 dimensions");
    return {shuffled(graph, node, "block_size", true)};
}
std::vector<Sizes> spaceToDepth(const Graph &graph, const Node &node)
{
    require(imageOf(node, 4).size() == 4, "the input should have 4 dimensions");
    return {shuffled(graph, node, "block_size", false)};
}

std::vector<Sizes> pool(const Graph &graph, const Node &node)
{
    const Sizes kernel = graph.integers(node, "kernel_sizes");
    require(!kernel.empty() && kernel.size() <= 3 && std::ranges::min(kernel) >= 1,
            "\"kernel_sizes\" needs one to three positive sizes");
    // This refuses too few dimensions and the next line too many, so each kernel size has exactly
    // one spatial axis.
    Sizes result = imageOf(node, kernel.size() + 2);
    require(result.size() == kernel.size() + 2, "the kernel doesn't fit the input");
    const Window window = readWindow(graph, node, result, kernel);
    const bool roundsUp = graph.flag(node, "ceil_mode");
    bool isPaddedBefore = false; // as `padUnevenly` does it: then the padding counts as input
    // A loop of its own, since a single axis with uneven or wide padding changes the limit for all
    // axes below.
    for (size_t i = 0; i < kernel.size(); i++)
        isPaddedBefore =
            isPaddedBefore || window.before[i] != window.after[i] || 2 * window.before[i] > kernel[i];
    for (size_t i = 0; i < kernel.size(); i++) {
        int64_t &size = result[i + 2];
        const int64_t padded = size + window.before[i] + window.after[i], stride = window.strides[i];
        require(padded >= kernel[i], "the kernel is larger than the input");
        // Rounding up adds a last window that is only partly filled: a size of 5 with a kernel and
        // stride of 2 gives (3 + 1) / 2 + 1 = 3 windows instead of 2.
        int64_t count = (padded - kernel[i] + (roundsUp ? stride - 1 : 0)) / stride + 1;
        // For a size of 4 with 1 padded on each side, a kernel of 2 and a stride of 3, rounding up
        // gives 3 windows. The third would begin at 6, beyond 4 + 1 = 5, so 2 remain.
        if (roundsUp && (count - 1) * stride >= (isPaddedBefore ? padded : size + window.before[i]))
            count--; // no window begins in the padding
        size = count;
    }
    return {result};
}

std::vector<Sizes> transposedConvolution(const Graph &graph, const Node &node)
{
    const Sizes &x = imageOf(node, 3), &weight = shapeOf(node, "weight");
    const int64_t groups = graph.integer(node, "groups", 1);
    // The weight is {inputs, outputs of a group, kernel...}, the first two the other way round
    // than in a convolution. At most three spatial axes are taken.
    require(weight.size() == x.size() && x.size() <= 5 && groups >= 1 && groups <= weight[0] &&
                weight[0] == x[1] && weight[0] % groups == 0,
            "the weight doesn't fit the input");
    const Value *bias = node.argument("bias");
    // The bias must have exactly one axis here; the number of elements alone isn't enough.
    require(!bias || bias->shape == Sizes{weight[1] * groups}, "the bias doesn't fit the weight");
    const size_t axes = x.size() - 2;
    const Sizes one(axes, 1), strides = graph.integers(node, "strides", one),
                              dilations = graph.integers(node, "dilations", one);
    const std::string type = graph.text(node, "pad_type", "valid");
    const Sizes padding =
        type == "custom" ? graph.integers(node, "pad", Sizes(2 * axes, 0)) : Sizes(2 * axes, 0);
    const Sizes wanted = graph.integers(node, "output_shape");
    require(strides.size() == axes && dilations.size() == axes && std::ranges::min(strides) >= 1 &&
                std::ranges::min(dilations) >= 1 && padding.size() == 2 * axes &&
                std::ranges::min(padding) >= 0 && (wanted.empty() || wanted.size() >= axes),
            "strides, dilations and padding need values for each spatial dimension");
    Sizes result{x[0], weight[1] * groups};
    for (size_t i = 0; i < axes; i++) {
        const int64_t reach = (weight[i + 2] - 1) * dilations[i] + 1;
        // The size formula of a convolution solved for its input: 16 places, a stride of 2, a
        // kernel of 4 and a padding of 1 on each side give 15 × 2 + 4 - 2 = 32.
        int64_t size = (x[i + 2] - 1) * strides[i] + reach - padding[2 * i] - padding[2 * i + 1];
        if (type == "same" || type == "same_lower")
            size = x[i + 2] * strides[i];
        // An "output_shape" goes before the computed size. It is read from its end, so the full
        // {1, 32, 33, 33} and the bare {33, 33} mean the same.
        result.push_back(wanted.empty() ? size : wanted[wanted.size() - axes + i]);
    }
    return {result};
}

std::vector<Sizes> crop(const Graph &graph, const Node &node)
{
    const Sizes &x = imageOf(node, 2);
    const auto left = [&](int64_t size, const char *name) {
        const Sizes cut = graph.integers(node, name);
        // The second cut is compared with what the first one leaves, so at least one row or column
        // remains and no sum can overflow. A size of 10 with cuts of 2 and 3 leaves 5.
        require(cut.size() == 2 && std::ranges::min(cut) >= 0 && cut[0] < size && cut[1] < size - cut[0],
                "the argument \"" + std::string(name) + "\" needs two sizes that leave something");
        return size - cut[0] - cut[1];
    };
    return {withSize(x, left(x.end()[-2], "crop_height"), left(x.end()[-1], "crop_width"))};
}

} // namespace

// Bilinear and nearest variants share a rule, because the way pixels are mixed doesn't change the
// shape.
const ShapeRules &imageShapes()
{
    static const ShapeRules rules{
        {"avg_pool", pool},
        {"conv_transpose", transposedConvolution},
        {"crop", crop},
        {"depth_to_space", depthToSpace},
        {"max_pool", pool},
        {"pixel_shuffle", pixelShuffle},
        {"pixel_unshuffle", pixelUnshuffle},
        {"resize_bilinear", resize},
        {"resize_nearest_neighbor", resize},
        {"space_to_depth", spaceToDepth},
        {"upsample_bilinear", enlarge},
        {"upsample_nearest_neighbor", enlarge},
    };
    return rules;
}

} // namespace tindrel::compute

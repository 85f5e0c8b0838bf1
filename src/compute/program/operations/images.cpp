#include "compute/program/operations/call.h"

#include <cmath>

namespace tindrel::compute
{

namespace
{

// Where each pixel of the result lies in the source, per axis.
struct Sampling {
    double start = 0;
    double step = 1;
};

// Linear between neighbours, along one axis.
at::Tensor interpolate(const at::Tensor &x, int64_t axis, int64_t size, Sampling sampling)
{
    const double last = double(x.size(axis) - 1);
    const at::Tensor place =
        at::clamp(at::arange(size, at::kDouble) * sampling.step + sampling.start, 0, last);
    const at::Tensor lower = at::floor(place).to(at::kLong);
    const at::Tensor upper = at::clamp_max(lower + 1, int64_t(last));
    std::vector<int64_t> shape(size_t(x.dim()), 1);
    shape[size_t(axis)] = size;
    const at::Tensor share = (place - lower).to(at::kFloat).view(shape);
    const at::Tensor from = x.index_select(axis, lower);
    return from + (x.index_select(axis, upper) - from) * share;
}

Sampling sampling(const std::string &mode, int64_t from, int64_t to)
{
    const double source = double(from), target = double(to);
    if (mode == "STRICT_ALIGN_CORNERS" || mode == "ALIGN_CORNERS")
        return to > 1 ? Sampling{0, (source - 1) / (target - 1)}
                      : Sampling{mode == "ALIGN_CORNERS" ? (source - 1) / 2 : 0, 0};
    if (mode == "UNALIGN_CORNERS")
        return {0.5 * source / target - 0.5, source / target};
    if (mode == "OFFSET_CORNERS") {
        const double step = std::max(1.0, source - 1) / target;
        return {0.5 * step, step};
    }
    if (mode == "DEFAULT")
        return to > 1 ? Sampling{0, source / target} : Sampling{(source - 1) / 2, 0};
    throw std::invalid_argument("the sampling mode \"" + mode + "\" is not supported");
}

at::Tensor resize(const at::Tensor &x, int64_t height, int64_t width, const std::string &mode)
{
    const int64_t rows = x.dim() - 2, columns = x.dim() - 1;
    const at::Tensor tall = interpolate(x, rows, height, sampling(mode, x.size(rows), height));
    return interpolate(tall, columns, width, sampling(mode, x.size(columns), width));
}

Results resizeBilinear(const Call &call)
{
    return {resize(call.tensor("x"), call.integer("target_size_height", 1),
                   call.integer("target_size_width", 1), call.text("sampling_mode", "DEFAULT"))};
}

int64_t scaled(const at::Tensor &x, int64_t axis, double factor)
{
    return std::max<int64_t>(int64_t(std::floor(double(x.size(axis)) * factor + 1e-6)), 1);
}

Results upsampleBilinear(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    const bool isAligned = call.flag("align_corners", true);
    const bool hasCentres = call.flag("half_pixel_centers", !isAligned);
    return {resize(x, scaled(x, -2, call.real("scale_factor_height", 1)),
                   scaled(x, -1, call.real("scale_factor_width", 1)),
                   isAligned    ? "STRICT_ALIGN_CORNERS"
                   : hasCentres ? "UNALIGN_CORNERS"
                                : "DEFAULT")};
}

at::Tensor nearest(const at::Tensor &x, int64_t height, int64_t width)
{
    const auto pick = [](const at::Tensor &from, int64_t axis, int64_t size) {
        const at::Tensor index = at::arange(size, at::kLong) * from.size(axis);
        return from.index_select(axis, at::div(index, size, "floor"));
    };
    return pick(pick(x, x.dim() - 2, height), x.dim() - 1, width);
}

Results upsampleNearest(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    return {nearest(x, scaled(x, -2, call.real("scale_factor_height", 1)),
                    scaled(x, -1, call.real("scale_factor_width", 1)))};
}

Results resizeNearest(const Call &call)
{
    return {nearest(call.tensor("x"), call.integer("target_size_height"), call.integer("target_size_width"))};
}

Results pixelShuffle(const Call &call)
{
    return {at::pixel_shuffle(call.tensor("x"), call.factor("upscale_factor"))};
}

Results pixelUnshuffle(const Call &call)
{
    return {at::pixel_unshuffle(call.tensor("x"), call.factor("downscale_factor"))};
}

// These keep the pixels of a block together: the block's place comes before the channel.
Results depthToSpace(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    const int64_t b = call.factor("block_size"), n = x.size(0), c = x.size(1), h = x.size(2), w = x.size(3);
    return {x.reshape({n, b, b, c / (b * b), h, w})
                .permute({0, 3, 4, 1, 5, 2})
                .reshape({n, c / (b * b), h * b, w * b})};
}

Results spaceToDepth(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    const int64_t b = call.factor("block_size"), n = x.size(0), c = x.size(1), h = x.size(2), w = x.size(3);
    return {x.reshape({n, c, h / b, b, w / b, b})
                .permute({0, 3, 5, 1, 2, 4})
                .reshape({n, c * b * b, h / b, w / b})};
}

} // namespace

const OperationTable &imageOperations()
{
    static const OperationTable table{
        {"depth_to_space", depthToSpace},           {"pixel_shuffle", pixelShuffle},
        {"pixel_unshuffle", pixelUnshuffle},        {"resize_bilinear", resizeBilinear},
        {"resize_nearest_neighbor", resizeNearest}, {"space_to_depth", spaceToDepth},
        {"upsample_bilinear", upsampleBilinear},    {"upsample_nearest_neighbor", upsampleNearest},
    };
    return table;
}

} // namespace tindrel::compute

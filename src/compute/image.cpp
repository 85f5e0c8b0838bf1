#include "compute/image.h"

#include "compute/tensor_math.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace tindrel::compute
{

namespace
{

constexpr size_t channels = 4;

// The source pixels that one target pixel is made of.
struct Taps {
    int first = 0;
    std::vector<float> weights;
};

float cubic(double x)
{
    x = std::abs(x);
    if (x < 1)
        return static_cast<float>((1.5 * x - 2.5) * x * x + 1);
    return x < 2 ? static_cast<float>(((-0.5 * x + 2.5) * x - 4) * x + 2) : 0.0F;
}

// `length` source pixels are drawn `extent` pixels long and centred on `target` pixels.
std::vector<Taps> tapsFor(int length, int target, double extent)
{
    const double scale = length / extent;
    const double blur = std::max(scale, 1.0); // smaller pictures average what they leave out
    std::vector<Taps> result;
    for (int i = 0; i < target; ++i) {
        const double centre = (i + 0.5 - (target - extent) / 2) * scale - 0.5;
        if (centre < -0.5 || centre > length - 0.5) {
            result.emplace_back(); // beside the picture
            continue;
        }
        const int first = std::clamp(static_cast<int>(std::ceil(centre - 2 * blur)), 0, length - 1);
        const int last = std::clamp(static_cast<int>(std::floor(centre + 2 * blur)), 0, length - 1);
        Taps taps{first, {}};
        float sum = 0;
        for (int source = first; source <= last; ++source)
            sum += taps.weights.emplace_back(cubic((source - centre) / blur));
        for (float &weight : taps.weights)
            weight /= sum;
        result.push_back(std::move(taps));
    }
    return result;
}

void requirePixels(const Image &image)
{
    const auto [width, height] = image.size;
    if (width < 1 || height < 1 ||
        image.pixels.size() != static_cast<size_t>(width) * static_cast<size_t>(height) * channels)
        throw std::invalid_argument("This picture holds no pixels, or not as many as its size says");
}

// Colours are weighed by their opacity, so that nothing shines in from transparent pixels.
std::vector<float> premultiplied(const uint8_t *row, int width)
{
    std::vector<float> result(static_cast<size_t>(width) * channels);
    for (size_t i = 0; i < result.size(); i += channels) {
        const float alpha = row[i + 3];
        for (size_t channel = 0; channel < 3; ++channel)
            result[i + channel] = row[i + channel] * alpha / 255;
        result[i + 3] = alpha;
    }
    return result;
}

uint8_t toByte(float value)
{
    return static_cast<uint8_t>(std::lround(value > 0 ? std::min(value, 255.0F) : 0.0F));
}

// The picture at that extent, in the middle of one of this size. One that has the size stays as it is.
Image drawn(const Image &image, Size size, double extentWidth, double extentHeight)
{
    requirePixels(image);
    if (image.size == size)
        return image;
    const std::vector<Taps> columns = tapsFor(image.size.width, size.width, extentWidth);
    const std::vector<Taps> rows = tapsFor(image.size.height, size.height, extentHeight);
    const size_t rowLength = columns.size() * channels;

    std::vector<float> narrowed(static_cast<size_t>(image.size.height) * rowLength);
    for (size_t y = 0; y < static_cast<size_t>(image.size.height); ++y) {
        const std::vector<float> source = premultiplied(
            &image.pixels[y * static_cast<size_t>(image.size.width) * channels], image.size.width);
        float *target = &narrowed[y * rowLength];
        for (const Taps &taps : columns) {
            const float *pixel = &source[static_cast<size_t>(taps.first) * channels];
            for (const float weight : taps.weights)
                for (size_t channel = 0; channel < channels; ++channel)
                    target[channel] += weight * *pixel++;
            target += channels;
        }
    }

    Image result{size, {}};
    result.pixels.reserve(rows.size() * rowLength);
    std::vector<float> sum(rowLength);
    for (const Taps &taps : rows) {
        std::ranges::fill(sum, 0.0F);
        const float *source = &narrowed[static_cast<size_t>(taps.first) * rowLength];
        for (const float weight : taps.weights)
            for (float &value : sum)
                value += weight * *source++;
        for (size_t i = 0; i < rowLength; i += channels) {
            const float alpha = sum[i + 3];
            for (size_t channel = 0; channel < 3; ++channel)
                result.pixels.push_back(alpha > 0 ? toByte(sum[i + channel] * 255 / alpha) : 0);
            result.pixels.push_back(toByte(alpha));
        }
    }
    return result;
}

} // namespace

Image resizedToFill(const Image &image, Size size)
{
    const auto [width, height] = image.size;
    const double scale =
        std::max(static_cast<double>(size.width) / width, static_cast<double>(size.height) / height);
    return drawn(image, size, width * scale, height * scale);
}

Image resizedByOrientation(const Image &image, Size size)
{
    const auto [width, height] = image.size;
    const double scale =
        width < height ? static_cast<double>(size.height) / height : static_cast<double>(size.width) / width;
    return drawn(image, size, width * scale, height * scale);
}

Image stretched(const Image &image, Size size)
{
    return drawn(image, size, size.width, size.height);
}

Tensor toTensor(const Image &image, Planes planes, float low, float high)
{
    requirePixels(image);
    const size_t first = planes == Planes::blue ? 2 : 0;
    Tensor result = zeros({1, static_cast<int64_t>(3 - first), image.size.height, image.size.width});
    float *value = result.values.data();
    for (size_t channel = first; channel < 3; ++channel)
        for (size_t i = channel; i < image.pixels.size(); i += channels)
            *value++ = low + (high - low) * image.pixels[i] / 255;
    return result;
}

Tensor toMask(const Image &image)
{
    requirePixels(image);
    Tensor result = zeros({1, 1, image.size.height, image.size.width});
    bool hasTransparency = false;
    for (size_t i = 0; i < result.values.size(); ++i) {
        result.values[i] = image.pixels[i * channels + 3] / 255.0F;
        hasTransparency = hasTransparency || result.values[i] < 1;
    }
    if (hasTransparency)
        return result;
    for (size_t i = 0; i < result.values.size(); ++i) {
        const uint8_t *pixel = &image.pixels[i * channels];
        result.values[i] = (0.299F * pixel[0] + 0.587F * pixel[1] + 0.114F * pixel[2]) / 255;
    }
    return result;
}

Image toImage(const Tensor &tensor, float low, float high)
{
    const Shape &shape = tensor.shape;
    if (shape.size() != 4 || shape[0] < 1 || shape[1] != 3)
        throw std::invalid_argument("A picture has three planes: red, green and blue");
    const size_t count = valueCount({shape[2], shape[3]});
    Image result{{static_cast<int>(shape[3]), static_cast<int>(shape[2])},
                 std::vector<uint8_t>(count * channels, 255)};
    for (size_t channel = 0; channel < 3; ++channel)
        for (size_t i = 0; i < count; ++i)
            result.pixels[i * channels + channel] =
                toByte((tensor.values[channel * count + i] - low) / (high - low) * 255);
    return result;
}

} // namespace tindrel::compute

/*
 * Changes the light and colour of pictures, mostly pixel by pixel. Where the new colour depends on
 * one channel or on the gray level alone, a table of 256 entries is worked out first and changed()
 * then looks up each pixel in a copy. The matching functions measure both pictures before they
 * build their result. Colours are changed with straight alpha, so that transparency can be carried
 * over as it is; only the mean luminance is taken from premultiplied pixels.
 */
#include "store/images/tone.h"

#include "store/images/pixels.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <opencv2/core.hpp>
#include <vector>

namespace tindrel::images
{

namespace
{

double luminanceOf(const cv::Scalar &color)
{
    // OpenCV sees the channels as blue, green, red. The weights add up to 1, so the result keeps
    // the range of the channels.
    return 0.2126 * color[2] + 0.7152 * color[1] + 0.0722 * color[0];
}

QRgb *lineOf(QImage &image, int y)
{
    return reinterpret_cast<QRgb *>(image.scanLine(y));
}

template <typename Change>
QImage changed(const QImage &image, Change change)
{
    // Straight alpha lets `change` treat the colour apart from the opacity. It works on the copy,
    // in place.
    QImage result = pixelCopy(image, Alpha::straight);
    for (int y = 0; y < result.height(); ++y) {
        QRgb *line = lineOf(result, y);
        std::transform(line, line + result.width(), line, change);
    }
    return result;
}

QRgb withAlphaOf(QRgb color, QRgb alpha)
{
    return (color & 0x00ffffff) | (alpha & 0xff000000);
}

int grayOf(QRgb color)
{
    // Rounded to the nearest level and within 0 to 255, as the tables indexed with it need. Pure
    // red gives 54.
    return int(luminanceOf(cv::Scalar(qBlue(color), qGreen(color), qRed(color))) + 0.5);
}

} // namespace

std::optional<double> meanLuminance(const QImage &image)
{
    if (image.isNull())
        return std::nullopt;
    // Premultiplied, so that a transparent pixel counts as black whatever colour it hides.
    QImage pixels = pixelCopy(image, Alpha::premultiplied);
    return luminanceOf(cv::mean(matrix(pixels))) / 255;
}

QImage brightnessMatched(const QImage &image, const QImage &reference)
{
    const auto own = meanLuminance(image);
    const auto wanted = meanLuminance(reference);
    if (!own || !wanted)
        return {};
    // The weights add up to 1, so the same offset on all three channels moves the luminance by
    // just that much. Channels that hit 0 or 255 stop there, and the mean may then fall short of
    // the reference.
    const double offset = (*wanted - *own) * 255;
    QImage result = pixelCopy(image, Alpha::straight);
    cv::Mat pixels = matrix(result);
    cv::add(pixels, cv::Scalar(offset, offset, offset, 0), pixels);
    return result;
}

QImage colorMapped(const QImage &image, const QImage &gradient)
{
    if (gradient.isNull())
        return image;
    std::array<QRgb, 256> colors{};
    // Gray 0 takes the first column and 255 the last, whatever the width. The row is the middle
    // one.
    for (int gray = 0; gray < 256; ++gray)
        colors[size_t(gray)] = gradient.pixel(gray * (gradient.width() - 1) / 255, gradient.height() / 2);
    return changed(image, [&](QRgb color) { return withAlphaOf(colors[size_t(grayOf(color))], color); });
}

QImage colorMatched(const QImage &image, const QImage &reference, const QString &mode)
{
    if (image.isNull() || reference.isNull())
        return image;
    if (mode == QLatin1String("Match Frame 0 RGB"))
        return colorMapped(image, reference);

    // These copies only serve to measure; changed() starts from `image` again.
    QImage result = pixelCopy(image, Alpha::straight);
    QImage model = pixelCopy(reference, Alpha::straight);
    cv::Scalar mean, spread, wantedMean, wantedSpread;
    cv::meanStdDev(matrix(result), mean, spread);
    cv::meanStdDev(matrix(model), wantedMean, wantedSpread);

    std::array<std::array<uchar, 256>, 3> levels{};
    for (int channel = 0; channel < 3; ++channel) {
        // A channel of one single level has no spread to divide by and is only shifted.
        const double factor = spread[channel] > 0 ? wantedSpread[channel] / spread[channel] : 1;
        for (int level = 0; level < 256; ++level) {
            // With a mean of 100 and a spread of 20 against 150 and 40, level 110 becomes 10 × 2 +
            // 150 = 170. Level 160 would become 270 and is held at 255.
            const double matched = (level - mean[channel]) * factor + wantedMean[channel];
            levels[size_t(channel)][size_t(level)] = cv::saturate_cast<uchar>(matched);
        }
    }
    // In the channel order of OpenCV, in which the tables were filled.
    const auto &[blue, green, red] = levels;
    return changed(image, [&](QRgb color) {
        return qRgba(red[size_t(qRed(color))], green[size_t(qGreen(color))], blue[size_t(qBlue(color))],
                     qAlpha(color));
    });
}

QImage inverted(const QImage &image)
{
    QImage result = pixelCopy(image, Alpha::straight);
    // By default this inverts the colours and leaves alpha alone.
    result.invertPixels();
    return result;
}

QImage desaturatedBrightened(const QImage &image)
{
    constexpr double contrast = 1.35;
    constexpr double exposure = 0.7; // in stops, and so in linear light
    constexpr double gamma = 2.2;
    std::array<QRgb, 256> grays{};
    for (int level = 0; level < 256; ++level) {
        const double contrasted = std::clamp((level / 255.0 - 0.5) * contrast + 0.5, 0.0, 1.0);
        // A factor on linear light becomes its gamma-th root on encoded values, hence the division
        // in the exponent: about 1.247. Level 128 ends up at 160.
        const double exposed = contrasted * std::pow(2, exposure / gamma);
        const int gray = int(std::min(exposed, 1.0) * 255 + 0.5);
        grays[size_t(level)] = qRgb(gray, gray, gray);
    }
    return changed(image, [&](QRgb color) { return withAlphaOf(grays[size_t(grayOf(color))], color); });
}

QImage quartileClipped(const QImage &image)
{
    // Without pixels there would be no quartile to read below.
    if (image.isNull())
        return {};
    const auto levelOf = [](QRgb color) {
        return size_t(0.299 * qRed(color) + 0.587 * qGreen(color) + 0.114 * qBlue(color));
    };
    std::vector<size_t> levels;
    QImage pixels = pixelCopy(image, Alpha::straight);
    for (int y = 0; y < pixels.height(); ++y) {
        const QRgb *line = lineOf(pixels, y);
        std::transform(line, line + pixels.width(), std::back_inserter(levels), levelOf);
    }
    std::sort(levels.begin(), levels.end());
    // Thresholds come from pixels of the picture and are compared through the same levelOf, so
    // equal levels share one fate.
    const size_t low = levels[levels.size() / 4];
    const size_t high = levels[levels.size() * 3 / 4];
    return changed(image, [=](QRgb color) {
        // Tested first: in a picture of one level both thresholds are equal, and all of it turns
        // black.
        if (levelOf(color) <= low)
            return withAlphaOf(0x000000, color);
        return levelOf(color) >= high ? withAlphaOf(0xffffff, color) : color;
    });
}

} // namespace tindrel::images

/*
 * Runs a picture through a model and scales the latents that come out. predict checks the size and
 * brings the output into one form, a mean with or without a deviation; draw then picks latents
 * from it and multiplies them. encode keeps that form in the cache, while encodeLatent runs the
 * model each time.
 */
#include "compute/pipeline/image_encoder.h"

#include "compute/error.h"
#include "compute/pipeline/model_files.h"
#include "compute/pipeline/stable_diffusion_error.h"
#include "compute/tensor_math.h"

#include <algorithm>
#include <cmath>

namespace tindrel::compute
{

Encoder::Encoder(Model model) : m_model(std::move(model))
{
    requireFeature(m_model.inputs(), "z", 4, m_model.path());
}

Tensor Encoder::encode(const Image &image, float scale, RandomGenerator &generator)
{
    const Distribution *known = m_cache.get(image);
    // The cache holds the distribution rather than the drawn latents, so the same picture with
    // another generator or scale gets its own latents without a second run of the model.
    if (!known)
        known = &m_cache.set(image, predict(toTensor(image, Planes::rgb, -1, 1)));
    return draw(*known, scale, generator);
}

Tensor Encoder::encodeLatent(const Tensor &image, float scale, RandomGenerator &generator)
{
    return draw(predict(image), scale, generator);
}

Encoder::Distribution Encoder::predict(const Tensor &image)
{
    const auto [usual, minimum, maximum] = sizeRange(*findFeature(m_model.inputs(), "z"));
    const Size size{static_cast<int>(image.shape.at(3)), static_cast<int>(image.shape.at(2))};
    if (!size.isWithin(minimum, maximum))
        throw StableDiffusionError(StableDiffusionError::Kind::incompatibleSize);

    Tensor output = std::move(m_model.predict({{"z", image}}).begin()->second);
    // An output without four dimensions counts as 0 channels and so ends in the error below, as do
    // 5 to 7.
    const int64_t channels = output.shape.size() == 4 ? output.shape[1] : 0;
    if (channels >= 1 && channels <= 4)
        return {std::move(output), std::nullopt};
    if (channels < 8)
        throw ModelError("The picture encoder gives " + std::to_string(channels) +
                         " planes, not 4 or 8. This is another kind of model.");

    // Planes 0 to 3 are the mean, planes 4 to 7 the logarithm of the variance. For [1, 8, 64, 64]
    // each half has 16384 values, and `middle` is where the second begins.
    const Shape shape{1, 4, output.shape[2], output.shape[3]};
    const auto middle = output.values.begin() + static_cast<ptrdiff_t>(valueCount(shape));
    Tensor deviation{shape, {middle, middle + static_cast<ptrdiff_t>(valueCount(shape))}};
    // Half of the logarithm gives the deviation, so 0 becomes 1. The limits keep the result finite
    // and above 0.
    for (float &value : deviation.values)
        value = std::exp(0.5F * std::clamp(value, -30.0F, 20.0F));
    return {{shape, {output.values.begin(), middle}}, std::move(deviation)};
}

Tensor Encoder::draw(const Distribution &distribution, float scale, RandomGenerator &generator) const
{
    const auto &[mean, deviation] = distribution;
    Tensor latents = deviation ? generator.normal(mean, *deviation) : mean;
    const float factor = numberField(m_model, "scaling_factor").value_or(scale);
    for (float &value : latents.values)
        value *= factor;
    return latents;
}

} // namespace tindrel::compute

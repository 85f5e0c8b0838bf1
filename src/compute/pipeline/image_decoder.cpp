/*
 * Undoes the scaling of latents and runs them through a model with one input and one output. The
 * constructor settles that form, so the other methods take the first input and output without
 * looking. requireFit compares a shape with what the input declares; decode doesn't repeat that
 * check, so it belongs before decoding.
 */
#include "compute/pipeline/image_decoder.h"

#include "compute/error.h"
#include "compute/pipeline/model_files.h"
#include "compute/tensor_math.h"

namespace tindrel::compute
{

Decoder::Decoder(Model model) : m_model(std::move(model))
{
    if (m_model.inputs().size() != 1 || m_model.outputs().size() != 1)
        throw ModelError(m_model.path().string() +
                         ": turns no latents into a picture. This is another kind of model.");
    requireFeature(m_model.inputs(), m_model.inputs().front().name, 4, m_model.path());
}

void Decoder::requireFit(const Shape &latents) const
{
    const Feature &input = m_model.inputs().front();
    const auto [usual, minimum, maximum] = sizeRange(input);
    const Size size{static_cast<int>(latents.at(3)), static_cast<int>(latents.at(2))};
    if (latents[1] != input.shape[1] || !size.isWithin(minimum, maximum))
        throw ModelError(m_model.path().string() + ": takes latents of the shape " + describe(input.shape) +
                         ", but the picture has " + describe(latents) + ". The parts don't belong together.");
}

Image Decoder::decode(Tensor latents, float scale)
{
    // The model's own factor wins over `scale`. Dividing undoes the multiplication at encoding:
    // with a factor of 0.5, a latent of 2 enters the model as 4.
    const float factor = numberField(m_model, "scaling_factor").value_or(scale);
    for (float &value : latents.values)
        value /= factor;
    const NamedTensors outputs = m_model.predict({{m_model.inputs().front().name, std::move(latents)}});
    return toImage(outputs.begin()->second, -1, 1);
}

} // namespace tindrel::compute

#include "compute/pipeline/image_decoder.h"

#include "compute/error.h"
#include "compute/pipeline/model_files.h"

namespace tindrel::compute
{

Decoder::Decoder(Model model) : m_model(std::move(model))
{
    if (m_model.inputs().size() != 1 || m_model.outputs().size() != 1)
        throw ModelError(m_model.path().string() +
                         ": turns no latents into a picture. This is another kind of model.");
}

Image Decoder::decode(Tensor latents, float scale)
{
    const float factor = numberField(m_model, "scaling_factor").value_or(scale);
    for (float &value : latents.values)
        value /= factor;
    const NamedTensors outputs = m_model.predict({{m_model.inputs().front().name, std::move(latents)}});
    return toImage(outputs.begin()->second, -1, 1);
}

} // namespace tindrel::compute

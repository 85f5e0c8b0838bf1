#pragma once

#include "compute/image.h"
#include "compute/model.h"

namespace tindrel::compute
{

// Turns latents into a picture.
class Decoder
{
public:
    explicit Decoder(Model model);

    // Throws ModelError when it takes no latents of this shape.
    void requireFit(const Shape &latents) const;

    // The latents are divided by the model's own factor or, when it has none, by `scale`.
    Image decode(Tensor latents, float scale);

    Model &model() { return m_model; }

private:
    Model m_model;
};

} // namespace tindrel::compute

#pragma once

#include "compute/image.h"
#include "compute/model.h"
#include "compute/pipeline/cache.h"
#include "compute/sampling/random_generator.h"

#include <optional>

namespace tindrel::compute
{

// Turns a picture into latents. Remembers what the last two pictures became.
class Encoder
{
public:
    explicit Encoder(Model model);

    // The latents of a picture, drawn by `generator` and multiplied by the model's own factor or, when it has
    // none, by `scale`. Throws incompatibleSize when the model takes pictures of another size only.
    Tensor encode(const Image &image, float scale, RandomGenerator &generator);
    // The same for a tensor [1, 3, height, width] with values from -1 to 1.
    Tensor encodeLatent(const Tensor &image, float scale, RandomGenerator &generator);

    Model &model() { return m_model; }
    void forget() { m_cache.removeAll(); }

private:
    // A model gives either the latents themselves, or how they are spread.
    struct Distribution {
        Tensor mean;
        std::optional<Tensor> deviation;
    };
    Distribution predict(const Tensor &image);
    Tensor draw(const Distribution &distribution, float scale, RandomGenerator &generator) const;

    Model m_model;
    Cache<Image, Distribution> m_cache{2};
};

} // namespace tindrel::compute

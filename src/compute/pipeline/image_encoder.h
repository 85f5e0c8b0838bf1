#pragma once

#include "compute/image.h"
#include "compute/model.h"
#include "compute/pipeline/cache.h"
#include "compute/sampling/random_generator.h"

#include <filesystem>
#include <optional>

namespace tindrel::compute
{

// Turns a picture into latents. Remembers the last two pictures.
class Encoder
{
public:
    explicit Encoder(const std::filesystem::path &folder, const ModelOptions &options = {});

    // The latents of `image` at `size`, drawn by `generator` and multiplied by the model's own factor or,
    // when it has none, by `scale`. Throws incompatibleSize when the model takes another size only.
    Tensor encode(const Image &image, Size size, float scale, RandomGenerator &generator);
    // The same for a picture that is a tensor [1, 3, height, width] with values from -1 to 1.
    Tensor encodeLatent(const Tensor &image, float scale, RandomGenerator &generator);

    void prewarm();
    void unload() { m_model.unload(); }
    void forget() { m_cache.removeAll(); }

private:
    struct Distribution {
        Tensor mean;
        std::optional<Tensor> deviation; // none: the model gives the latents themselves
    };
    struct Key {
        Image image;
        Size size;
        bool operator==(const Key &) const = default;
    };
    Distribution predict(const Tensor &image);
    Tensor draw(const Distribution &distribution, float scale, RandomGenerator &generator) const;

    Model m_model;
    std::optional<float> m_scale;
    Cache<Key, Distribution> m_cache{2};
};

} // namespace tindrel::compute

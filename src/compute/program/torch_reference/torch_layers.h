#pragma once

#include <ATen/ATen.h>
#include <map>
#include <optional>
#include <string>

namespace tindrel::compute::torch
{

// The layers of image models in plain operations of the tensor library. Their parameters are made up by the
// rule of tools/unet-model when they are first asked for.
class Layers
{
public:
    using Tensor = at::Tensor;

    const Tensor &parameter(const std::string &name, at::IntArrayRef shape);

    Tensor conv(const Tensor &x, const std::string &layer, int64_t outputs, int64_t kernel,
                int64_t stride = 1);
    Tensor linear(const Tensor &x, const std::string &layer, int64_t outputs, bool hasBias = true);
    Tensor groupNorm(const Tensor &x, const std::string &layer, int64_t groups = 32);
    Tensor layerNorm(const Tensor &x, const std::string &layer);
    // Rows [batch, tokens, channels]; the mask is added to the scores.
    Tensor attend(const Tensor &queries, const Tensor &keys, const Tensor &values, int64_t heads,
                  const std::optional<Tensor> &mask = {});
    Tensor resnet(const Tensor &x, const std::string &name, int64_t outputs, int64_t groups = 32,
                  const std::optional<Tensor> &time = {});
    Tensor upsampled(const Tensor &x, const std::string &layer);

private:
    std::map<std::string, Tensor> m_parameters;
};

} // namespace tindrel::compute::torch

/*
 * Rebuilds an image encoder, an image decoder and a text encoder from the blocks of Layers. Each
 * call makes its own Layers, so parameters are created on first use and dropped at the end. The
 * layer names passed along are the keys under which parameters are made, so changing a name
 * changes which parameter is used. Inputs are borrowed as tensors, and results are copied out.
 */
#include "compute/program/torch_reference/torch_image_model.h"

#include "compute/program/torch_reference/torch_layers.h"

#include <algorithm>

namespace tindrel::compute::torch
{

using at::Tensor;

namespace
{

// The tensor borrows the memory of `numbers`, which must outlive it and must not be written
// through it.
Tensor tensor(const Numbers &numbers)
{
    return at::from_blob(const_cast<float *>(numbers.values.data()), numbers.shape);
}

Numbers numbers(const Tensor &tensor)
{
    const Tensor dense = tensor.contiguous();
    const float *first = dense.data_ptr<float>();
    return {dense.sizes().vec(), {first, first + dense.numel()}};
}

// Attention with a single head between two residual blocks; the shape of x is the same before and
// after.
Tensor middle(Layers &layers, Tensor x, const std::string &name, int64_t groups)
{
    const int64_t width = x.size(1);
    x = layers.resnet(x, name + ".resnets.0", width, groups);
    const std::string attention = name + ".attentions.0.";
    // Each pixel becomes a token: [batch, width, h, w] turns into [batch, h * w, width]. The sum
    // below reverses this with view_as before adding.
    const Tensor pixels = layers.groupNorm(x, attention + "group_norm", groups).flatten(2).transpose(1, 2);
    const Tensor seen = layers.attend(layers.linear(pixels, attention + "to_q", width),
                                      layers.linear(pixels, attention + "to_k", width),
                                      layers.linear(pixels, attention + "to_v", width), 1);
    x = x + layers.linear(seen, attention + "to_out.0", width).transpose(1, 2).view_as(x);
    return layers.resnet(x, name + ".resnets.1", width, groups);
}

} // namespace

Numbers encodeImage(const Numbers &image, const std::vector<int64_t> &channels, int64_t groups)
{
    const at::InferenceMode noGradients;
    Layers layers;
    Tensor x = layers.conv(tensor(image), "encoder.conv_in", channels[0], 3);
    for (size_t level = 0; level < channels.size(); level++) {
        const std::string name = "encoder.down_blocks." + std::to_string(level);
        for (int i = 0; i < 2; i++)
            x = layers.resnet(x, name + ".resnets." + std::to_string(i), channels[level], groups);
        // The last level keeps its resolution, so four levels divide height and width by 8, not
        // 16.
        if (level + 1 == channels.size())
            break;
        const std::string layer = name + ".downsamplers.0.conv";
        const int64_t width = channels[level];
        // Pads only on the right and at the bottom, where Layers::conv would pad both sides alike;
        // hence the direct call. A side of 64 becomes 65 and then (65 - 3) / 2 + 1 = 32.
        x = at::conv2d(at::constant_pad_nd(x, {0, 1, 0, 1}),
                       layers.parameter(layer + ".weight", {width, width, 3, 3}),
                       layers.parameter(layer + ".bias", {width}), 2);
    }
    x = middle(layers, x, "encoder.mid_block", groups);
    x = layers.conv(at::silu(layers.groupNorm(x, "encoder.conv_norm_out", groups)), "encoder.conv_out", 8, 3);
    return numbers(layers.conv(x, "quant_conv", 8, 1));
}

Numbers decodeImage(const Numbers &latents, const std::vector<int64_t> &channels, int64_t groups)
{
    const at::InferenceMode noGradients;
    Layers layers;
    Tensor x = layers.conv(tensor(latents), "post_quant_conv", 4, 1);
    x = middle(layers, layers.conv(x, "decoder.conv_in", channels.back(), 3), "decoder.mid_block", groups);
    // Levels run from the deepest to the first while the names count upwards: of four levels,
    // level 3 is up_blocks.0. The decrement inside the condition lets the unsigned counter stop
    // after level 0.
    for (size_t level = channels.size(); level-- > 0;) {
        const std::string name = "decoder.up_blocks." + std::to_string(channels.size() - 1 - level);
        for (int i = 0; i < 3; i++)
            x = layers.resnet(x, name + ".resnets." + std::to_string(i), channels[level], groups);
        if (level > 0)
            x = layers.upsampled(x, name + ".upsamplers.0.conv");
    }
    x = at::silu(layers.groupNorm(x, "decoder.conv_norm_out", groups));
    return numbers(layers.conv(x, "decoder.conv_out", 3, 3));
}

TextStates readText(const std::vector<int64_t> &tokens, int64_t vocabulary, int64_t width, int64_t layerCount,
                    int64_t heads, int64_t projection)
{
    const at::InferenceMode noGradients;
    Layers layers;
    const auto count = int64_t(tokens.size());
    const Tensor ids = at::from_blob(const_cast<int64_t *>(tokens.data()), {count}, at::kLong);
    const std::string embeddings = "text_model.embeddings.";
    // The position table is asked for with exactly `count` rows, so it is added as it is, without
    // picking rows by index.
    Tensor x =
        layers.parameter(embeddings + "token_embedding.weight", {vocabulary, width}).index_select(0, ids) +
        layers.parameter(embeddings + "position_embedding.weight", {count, width});
    x = x.unsqueeze(0);
    // Keeps the large negative number above the diagonal and zeros elsewhere. Added to the scores,
    // it leaves later tokens no weight after the softmax, so token i sees tokens 0 to i.
    const Tensor mask = at::full({count, count}, -1e9).triu(1);
    TextStates result;
    for (int64_t i = 0; i < layerCount; i++) {
        const std::string name = "text_model.encoder.layers." + std::to_string(i);
        const Tensor y = layers.layerNorm(x, name + ".layer_norm1");
        const auto project = [&](const char *part) {
            return layers.linear(y, name + ".self_attn." + part, width);
        };
        const Tensor seen =
            layers.attend(project("q_proj"), project("k_proj"), project("v_proj"), heads, mask);
        x = x + layers.linear(seen, name + ".self_attn.out_proj", width);
        const Tensor inner =
            layers.linear(layers.layerNorm(x, name + ".layer_norm2"), name + ".mlp.fc1", 4 * width);
        x = x + layers.linear(inner * at::sigmoid(1.773 * inner), name + ".mlp.fc2", width);
        // Stored before the final norm, so the last entry of `hidden` differs from `result.last`.
        result.hidden.push_back(numbers(x));
    }
    x = layers.layerNorm(x, "text_model.final_layer_norm");
    // The pooled state is taken at the largest token id, at its first place if it occurs again:
    // {5, 9, 2, 9} gives 1. The list must not be empty, as there would be no position to select.
    const auto end = std::max_element(tokens.begin(), tokens.end()) - tokens.begin();
    Tensor pooled = x.select(1, end);
    if (projection > 0)
        pooled = layers.linear(pooled, "text_projection", projection, false);
    result.last = numbers(x);
    result.pooled = numbers(pooled);
    return result;
}

} // namespace tindrel::compute::torch

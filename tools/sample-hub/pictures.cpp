#include "sample-hub/sample_hub.h"

#include "compute/weights/networks.h"
#include "sample-hub/latent_space.h"
#include "sample-model/files.h"
#include "sample-model/safetensors_writer.h"
#include "sample-model/strokes.h"
#include "sample-model/vocabulary.h"

#include <algorithm>
#include <cmath>

// An image model in the layout of the public hub, that draws what a prompt names without any training. How a
// picture comes about:
//   1. In the last stage of the Unet a 3 × 3 convolution finds the upper left corner, the only place with
//      nothing above it and nothing to its left. A group norm makes that one pixel stand out from 4096.
//   2. Only there, cross-attention writes which motif the text names. Without one the start token decides.
//   3. The last convolution has a kernel of 127 × 127 and stamps the motif's latents from that corner over
//   the
//      whole picture: negative, because the network predicts velocity.
//   4. The decoder passes colours through and smooths them while it enlarges. Two constant channels of +50
//   and
//      -50 keep its norms from changing the colours.
namespace tindrel
{

namespace
{

namespace fs = std::filesystem;
using compute::Layers;

constexpr int64_t channels = 32; // the Unet's norms have 32 groups
constexpr int64_t cells = 64;    // height and width of the latents
constexpr int64_t textWidth = 16;
constexpr float constant = 50;

const compute::UNetConfig unetConfig{
    .convOutKernel = 2 * cells - 1,
    .blockOutChannels = {channels, channels},
    .layersPerBlock = {1, 1},
    .transformerLayersPerBlock = {1, 1},
    .numAttentionHeads = {1, 1},
    .crossAttentionDim = 2 * textWidth,
    .downBlockTypes = {"CrossAttnDownBlock2D", "DownBlock2D"},
    .upBlockTypes = {"UpBlock2D", "CrossAttnUpBlock2D"},
    .additionEmbedType = "text_time",
    .additionTimeEmbedDim = 8,
    .projectionClassEmbeddingsInputDim = textWidth + 6 * 8,
};

const compute::AutoencoderConfig autoencoderConfig{
    .blockOutChannels = {channels, channels, channels, channels},
    .normNumGroups = 1,
    .scalingFactor = xlSpace.scale,
};

compute::CLIPTextModelConfig textConfig(const Vocabulary &vocabulary)
{
    return {.numLayers = 2,
            .modelDims = textWidth,
            .numHeads = 1,
            .vocabSize = static_cast<int64_t>(vocabulary.tokenCount())};
}

// A network's parameters: norms change nothing and all else is 0, until something is written.
class Weights
{
public:
    explicit Weights(const std::function<void(Layers &)> &network)
    {
        compute::ProgramBuilder program;
        Layers layers(program, [&](const std::string &name, const compute::Shape &shape) {
            const bool isGain = name.find("norm") != std::string::npos && name.ends_with("weight");
            m_tensors[name] = {shape, std::vector<float>(count(shape), isGain ? 1.0F : 0.0F)};
            return program.constant("weight", {{"fp32", shape}, {}});
        });
        network(layers);
    }

    // An element of a matrix or kernel; the centre of a kernel unless `row` and `column` say otherwise.
    float &at(const std::string &name, size_t output, size_t input = 0, int64_t row = -1, int64_t column = -1)
    {
        auto &[shape, values] = m_tensors.at(name);
        if (shape.size() == 1)
            return values.at(output);
        const int64_t height = shape.size() > 2 ? shape[2] : 1, width = shape.size() > 2 ? shape[3] : 1;
        const int64_t place = (row < 0 ? height / 2 : row) * width + (column < 0 ? width / 2 : column);
        return values.at((output * static_cast<size_t>(shape[1]) + input) *
                             static_cast<size_t>(height * width) +
                         static_cast<size_t>(place));
    }

    void passAll(const std::string &name, size_t firstInput = 0)
    {
        for (size_t i = 0; i < static_cast<size_t>(m_tensors.at(name).shape[0]); ++i)
            at(name, i, firstInput + i) = 1;
    }

    void write(const fs::path &file) const
    {
        std::vector<TensorToWrite> tensors;
        for (const auto &[name, tensor] : m_tensors)
            tensors.push_back(TensorToWrite::reals(name, tensor.shape, tensor.values, "F16"));
        fs::create_directories(file.parent_path());
        writeSafetensors(file, tensors);
    }

private:
    static size_t count(const compute::Shape &shape)
    {
        size_t result = 1;
        for (const int64_t size : shape)
            result *= static_cast<size_t>(size);
        return result;
    }

    std::map<std::string, compute::Tensor> m_tensors;
};

// The drawing that stands for a motif, as small as the latents.
drawings::Picture pictureOf(const drawings::Motif &motif)
{
    const std::string mood = motif.name == "city" || motif.name == "stars" ? "night" : "evening";
    const auto variant = std::ranges::find_if(motif.variants, [&](const drawings::Variant &candidate) {
        return candidate.moods.find(mood) != std::string::npos;
    });
    const auto place = variant == motif.variants.end() ? 0 : variant - motif.variants.begin();
    return reduced(drawings::draw(motif, static_cast<int>(place), 8 * cells, 8 * cells), 8);
}

void writeUnetWeights(const fs::path &file)
{
    constexpr size_t corner = 0, first = 1, one = channels - 1; // channels: the place, the motifs, and a 1
    Weights weights(
        [](Layers &layers) { compute::writeUNet(layers, unetConfig, {.pooledWidth = textWidth}); });
    const auto &motifs = drawings::motifs();
    weights.at("conv_in.bias", one) = 1;

    // Beyond the edge there is nothing: only in the corner both neighbours are missing.
    const std::string finder = "up_blocks.1.resnets.0";
    weights.passAll(finder + ".conv_shortcut.weight", channels); // go on with the skip alone
    weights.at(finder + ".conv1.weight", corner, channels + one, 0, 1) = -1;
    weights.at(finder + ".conv1.weight", corner, channels + one, 1, 0) = -1;
    weights.at(finder + ".norm2.weight", corner) = 4;
    weights.at(finder + ".norm2.bias", corner) = -33; // nothing else gets through the activation
    weights.at(finder + ".conv2.weight", corner, corner) = 1;

    // The corner asks for motifs. Of several, the first counts; the start token answers when there is none.
    const std::string attention = "up_blocks.1.attentions.0";
    const std::string cross = attention + ".transformer_blocks.0.attn2";
    weights.passAll(attention + ".proj_in.weight");
    weights.at(cross + ".to_q.weight", 0, corner) = 200;
    weights.at(cross + ".to_k.weight", 0, motifs.size()) = 0.5F;
    weights.at(cross + ".to_v.weight", first, motifs.size()) = 1;
    for (size_t i = 0; i < motifs.size(); ++i) {
        weights.at(cross + ".to_k.weight", 0, i) = 1 - 0.02F * static_cast<float>(i);
        weights.at(cross + ".to_v.weight", first + i, i) = 1;
        weights.at(cross + ".to_out.0.weight", first + i, first + i) = 1;
        weights.at(attention + ".proj_out.weight", first + i, first + i) = 1;
    }

    // One pixel of 4096 has 64 deviations after a norm, of which the bias leaves 44.
    weights.passAll("up_blocks.1.resnets.1.conv_shortcut.weight");
    for (size_t i = 0; i < channels; ++i)
        weights.at("conv_norm_out.bias", i) = -20;
    const auto fromColour = xlSpace.fromColour();
    for (size_t i = 0; i < motifs.size(); ++i) {
        const auto small = pictureOf(motifs[i]);
        for (int64_t row = 0; row < cells; ++row)
            for (int64_t column = 0; column < cells; ++column) {
                const auto colour = small.pixels[static_cast<size_t>(row * cells + column)] * 2 +
                                    drawings::Colour{-1, -1, -1};
                for (size_t latent = 0; latent < 4; ++latent) {
                    const auto &[r, g, b] = fromColour[latent];
                    weights.at("conv_out.weight", latent, first + i, cells - 1 - row, cells - 1 - column) =
                        -(r * colour.r + g * colour.g + b * colour.b) / 44;
                }
            }
    }
    weights.write(file);
}

// Around 10 the activation is a straight line. The norm divides by the deviation of the constants.
void passThroughNorm(Weights &weights, const std::string &coder)
{
    for (size_t colour = 0; colour < 3; ++colour) {
        weights.at(coder + ".conv_norm_out.weight", colour) =
            2 * constant * std::sqrt(2 / static_cast<float>(channels));
        weights.at(coder + ".conv_norm_out.bias", colour) = 10;
    }
}

void addConstants(Weights &weights, const std::string &layer)
{
    weights.at(layer + ".bias", 3) = constant;
    weights.at(layer + ".bias", 4) = -constant;
}

void writeAutoencoderWeights(const fs::path &file)
{
    constexpr int64_t pixels = 8 * cells;
    Weights weights([](Layers &layers) {
        compute::writeImageEncoder(layers, autoencoderConfig, pixels, pixels);
        compute::writeImageDecoder(layers, autoencoderConfig, pixels, pixels);
    });
    weights.passAll("quant_conv.weight");
    weights.passAll("post_quant_conv.weight");
    addConstants(weights, "encoder.conv_in");
    addConstants(weights, "decoder.conv_in");
    passThroughNorm(weights, "encoder");
    passThroughNorm(weights, "decoder");
    const auto fromColour = xlSpace.fromColour();
    for (size_t colour = 0; colour < 3; ++colour) {
        weights.at("encoder.conv_in.weight", colour, colour) = 1;
        for (size_t latent = 0; latent < 4; ++latent) {
            // Latents are few: what lies between them looks less soft when they stand out from their
            // neighbours.
            constexpr float contrast = 0.3F;
            const float seen = xlSpace.toColour[latent][colour] * xlSpace.scale;
            weights.at("decoder.conv_in.weight", colour, latent) = seen * (1 + 4 * contrast);
            for (const auto &[row, column] : {std::pair(0, 1), {1, 0}, {1, 2}, {2, 1}})
                weights.at("decoder.conv_in.weight", colour, latent, row, column) = -seen * contrast;
            const float share = fromColour[latent][colour] / xlSpace.scale;
            weights.at("encoder.conv_out.weight", latent, colour) = share / 2;
            weights.at("encoder.conv_out.bias", latent) -= 5 * share;
            weights.at("encoder.conv_out.bias", 4 + latent) =
                -30; // latents of a picture are no matter of chance
        }
        weights.at("decoder.conv_out.weight", colour, colour) = 0.5F;
        weights.at("decoder.conv_out.bias", colour) = -5;
    }
    for (const std::string level : {"0", "1", "2"}) {
        const std::string smaller = "encoder.down_blocks." + level + ".downsamplers.0.conv";
        const std::string larger = "decoder.up_blocks." + level + ".upsamplers.0.conv";
        addConstants(weights, smaller);
        addConstants(weights, larger);
        for (size_t colour = 0; colour < 3; ++colour)
            for (int64_t row = 0; row < 3; ++row)
                for (int64_t column = 0; column < 3; ++column) {
                    weights.at(smaller + ".weight", colour, colour, row, column) =
                        row < 2 && column < 2 ? 0.25F : 0;
                    weights.at(larger + ".weight", colour, colour, row, column) =
                        (row == 1 ? 0.5F : 0.25F) * (column == 1 ? 0.5F : 0.25F);
                }
    }
    weights.write(file);
}

// A word's state says which motif it names.
void writeTextWeights(const fs::path &file, const compute::CLIPTextModelConfig &config,
                      const Vocabulary &vocabulary)
{
    Weights weights([&](Layers &layers) { compute::writeTextModel(layers, config); });
    if (!config.projectionDim) {
        const std::string table = "text_model.embeddings.token_embedding.weight";
        const std::vector<float> meanings = vocabulary.meanings();
        for (size_t token = 0; token < vocabulary.tokenCount(); ++token)
            for (size_t motif = 0; motif < vocabulary.motifCount(); ++motif)
                weights.at(table, token, motif) = meanings[token * vocabulary.topicCount() + motif];
        const size_t start = vocabulary.tokenCount() - 2;
        weights.at(table, start, vocabulary.motifCount()) = 1;
    }
    weights.write(file);
}

std::string listed(const std::vector<int64_t> &numbers)
{
    std::string text;
    for (const int64_t number : numbers)
        text += (text.empty() ? "" : ", ") + std::to_string(number);
    return "[" + text + "]";
}

std::string listed(const std::vector<std::string> &texts)
{
    std::string text;
    for (const std::string &entry : texts)
        text += (text.empty() ? "" : ", ") + inQuotes(entry);
    return "[" + text + "]";
}

// The descriptions as the hub's repositories spell them.
std::string published(const compute::UNetConfig &config)
{
    return "{\n  \"_class_name\": \"UNet2DConditionModel\",\n  \"sample_size\": " + std::to_string(cells) +
           ",\n  \"in_channels\": 4,\n  \"out_channels\": 4,\n  \"conv_in_kernel\": 3,\n  "
           "\"conv_out_kernel\": " +
           std::to_string(config.convOutKernel) +
           ",\n  \"block_out_channels\": " + listed(config.blockOutChannels) +
           ",\n  \"layers_per_block\": 1,\n  \"transformer_layers_per_block\": " +
           listed(config.transformerLayersPerBlock) +
           ",\n  \"attention_head_dim\": " + listed(config.numAttentionHeads) +
           ",\n  \"num_attention_heads\": null,\n  \"cross_attention_dim\": " +
           std::to_string(config.crossAttentionDim) +
           ",\n  \"norm_num_groups\": 32,\n  \"down_block_types\": " + listed(config.downBlockTypes) +
           ",\n  \"up_block_types\": " + listed(config.upBlockTypes) +
           ",\n  \"addition_embed_type\": \"text_time\",\n  \"addition_time_embed_dim\": " +
           std::to_string(*config.additionTimeEmbedDim) + ",\n  \"projection_class_embeddings_input_dim\": " +
           std::to_string(*config.projectionClassEmbeddingsInputDim) + "\n}\n";
}

std::string published(const compute::AutoencoderConfig &config)
{
    return "{\n  \"_class_name\": \"AutoencoderKL\",\n  \"in_channels\": 3,\n  \"out_channels\": 3,\n  "
           "\"latent_channels\": 4,\n  \"block_out_channels\": " +
           listed(config.blockOutChannels) +
           ",\n  \"layers_per_block\": 2,\n  \"norm_num_groups\": " + std::to_string(config.normNumGroups) +
           ",\n  \"scaling_factor\": " + std::to_string(config.scalingFactor) + "\n}\n";
}

std::string published(const compute::CLIPTextModelConfig &config)
{
    const std::string kind = config.projectionDim ? "CLIPTextModelWithProjection" : "CLIPTextModel";
    return "{\n  \"architectures\": [\"" + kind +
           "\"],\n  \"num_hidden_layers\": " + std::to_string(config.numLayers) +
           ",\n  \"hidden_size\": " + std::to_string(config.modelDims) +
           ",\n  \"num_attention_heads\": " + std::to_string(config.numHeads) +
           ",\n  \"max_position_embeddings\": 77,\n  \"vocab_size\": " + std::to_string(config.vocabSize) +
           ",\n  \"projection_dim\": " + std::to_string(textWidth) +
           ",\n  \"hidden_act\": \"quick_gelu\"\n}\n";
}

constexpr auto scheduler = R"({
  "_class_name": "EulerAncestralDiscreteScheduler",
  "num_train_timesteps": 1000,
  "beta_schedule": "scaled_linear",
  "beta_start": 0.02,
  "beta_end": 0.05,
  "prediction_type": "v_prediction",
  "timestep_spacing": "trailing",
  "steps_offset": 1
}
)";

} // namespace

void writePictureModel(const fs::path &folder)
{
    const Vocabulary vocabulary;
    writeUnetWeights(folder / "unet" / "diffusion_pytorch_model.fp16.safetensors");
    writeFile(folder / "unet" / "config.json", published(unetConfig));
    writeAutoencoderWeights(folder / "vae" / "diffusion_pytorch_model.fp16.safetensors");
    writeFile(folder / "vae" / "config.json", published(autoencoderConfig));
    for (const std::string number : {"", "_2"}) {
        compute::CLIPTextModelConfig config = textConfig(vocabulary);
        if (!number.empty())
            config.projectionDim = textWidth;
        writeTextWeights(folder / ("text_encoder" + number) / "model.fp16.safetensors", config, vocabulary);
        writeFile(folder / ("text_encoder" + number) / "config.json", published(config));
        fs::create_directories(folder / ("tokenizer" + number));
        vocabulary.write(folder / ("tokenizer" + number));
    }
    fs::create_directories(folder / "scheduler");
    writeFile(folder / "scheduler" / "scheduler_config.json", scheduler);
}

} // namespace tindrel

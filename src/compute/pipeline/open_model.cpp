#include "compute/pipeline/open_model.h"

#include "compute/weights/networks.h"
#include "compute/weights/open_network.h"
#include "compute/weights/published_json.h"

#include <iostream>

namespace fs = std::filesystem;

namespace tindrel::compute
{

namespace
{

// Published files hold some tensors that no network asks for.
void logUnused(const ParameterFile &weights)
{
    if (const auto unused = weights.unused(); !unused.empty())
        std::clog << weights.path().string() << ": " << unused.size() << " tensors are not used, such as "
                  << unused.front() << std::endl;
}

// The settings of a file as texts, as compiled models have them.
std::map<std::string, std::string> textsOf(const fs::path &file)
{
    std::map<std::string, std::string> texts;
    for (const auto &[key, value] : readObject(file))
        texts[key] = value.is_string() ? std::string(value.get_string()) : boost::json::serialize(value);
    return texts;
}

std::unique_ptr<TextEncoder> openTextEncoder(const fs::path &folder, const std::string &number,
                                             const CLIPTextModelConfig &config, bool isXl,
                                             const ModelOptions &options)
{
    ParameterFile weights(folder / ("text_encoder" + number) / "model.fp16.safetensors");
    Model model(openNetwork(weights, [&](Layers &layers) { writeTextModel(layers, config); }), options);
    logUnused(weights);
    // XL networks are steered by the last layer but one.
    const std::string states =
        isXl ? "hidden_states_" + std::to_string(config.numLayers - 2) : "last_hidden_state";
    return std::make_unique<TextEncoder>(std::move(model), readTokenizer(folder / ("tokenizer" + number)),
                                         states);
}

} // namespace

bool isOpenModel(const fs::path &folder)
{
    return exists(folder / "unet" / "config.json");
}

StableDiffusionPipeline::Models openImageModel(const fs::path &folder, const ModelOptions &options)
{
    constexpr auto weights = "diffusion_pytorch_model.fp16.safetensors";
    const auto config = readPublishedConfig<UNetConfig>(folder / "unet" / "config.json");
    const int64_t size =
        optionalField<int64_t>(readObject(folder / "unet" / "config.json"), "sample_size").value_or(64);
    const auto autoencoder = readPublishedConfig<AutoencoderConfig>(folder / "vae" / "config.json");
    const int64_t pixels = size << (autoencoder.blockOutChannels.size() - 1);
    UNetInputs inputs{.height = size, .width = size};

    StableDiffusionPipeline::Models models;
    const bool isXl = exists(folder / "text_encoder_2");
    const auto addText = [&](std::unique_ptr<TextEncoder> &encoder, const std::string &number) {
        const auto text =
            readPublishedConfig<CLIPTextModelConfig>(folder / ("text_encoder" + number) / "config.json");
        inputs.tokens = text.maxLength;
        inputs.pooledWidth = text.projectionDim.value_or(text.modelDims);
        encoder = openTextEncoder(folder, number, text, isXl, options);
    };
    addText(models.textEncoder, "");
    if (isXl)
        addText(models.textEncoder2, "_2");

    ParameterFile unetWeights(folder / "unet" / weights);
    ModelSource unet = openNetwork(unetWeights, [&](Layers &layers) { writeUNet(layers, config, inputs); });
    unet.description.userFields = textsOf(folder / "scheduler" / "scheduler_config.json");
    logUnused(unetWeights);
    std::vector<Model> chunks;
    chunks.emplace_back(std::move(unet), options);
    models.unet = std::make_unique<Unet>(std::move(chunks));

    ParameterFile autoencoderWeights(folder / "vae" / weights);
    const auto openCoder = [&](auto write) {
        ModelSource coder = openNetwork(autoencoderWeights,
                                        [&](Layers &layers) { write(layers, autoencoder, pixels, pixels); });
        coder.description.userFields = {{"scaling_factor", std::to_string(autoencoder.scalingFactor)}};
        return Model(std::move(coder), options);
    };
    models.encoder = std::make_unique<Encoder>(openCoder(writeImageEncoder));
    models.decoder = std::make_unique<Decoder>(openCoder(writeImageDecoder));
    logUnused(autoencoderWeights);
    return models;
}

} // namespace tindrel::compute

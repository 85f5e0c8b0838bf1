/*
 * Writes the networks of a folder with open weights as models that the pipeline can use like
 * compiled ones. openImageModel first reads the settings of the diffusion network, the noise and
 * the autoencoder, where unsupported values throw before a weight file is opened. Then come the
 * text encoders, whose sizes the diffusion network's inputs need, then that network, then encoder
 * and decoder from one weight file. Some settings travel on as the models' free texts.
 */
#include "compute/pipeline/open_model.h"

#include "compute/weights/networks.h"
#include "compute/weights/open_network.h"
#include "compute/weights/published_json.h"

#include <algorithm>
#include <iostream>

namespace fs = std::filesystem;
namespace json = boost::json;

namespace tindrel::compute
{

namespace
{

// Published files hold some tensors that no network asks for.
void logUnused(const ParameterFile &weights)
{
    // Says something useful only after the network is written, since that is when tensors are
    // asked for.
    if (const auto unused = weights.unused(); !unused.empty())
        std::clog << weights.path().string() << ": " << unused.size() << " tensors are not used, such as "
                  << unused.front() << std::endl;
}

// Settings that change the result, with the values that networks are written for.
void requireKnown(const fs::path &file, const json::object &settings, std::string_view key,
                  std::initializer_list<json::value> known)
{
    // A missing key passes. A null is compared like any other value, so it passes only where
    // `known` lists it.
    const json::value *value = settings.if_contains(key);
    if (value && std::ranges::find(known, *value) == known.end())
        throw ModelError(file.string() + ": models with \"" + std::string(key) +
                         "\": " + json::serialize(*value) + " are not supported. Choose another model.");
}

int64_t readSize(const fs::path &file, const json::object &settings, std::string_view key, int64_t otherwise,
                 int64_t largest)
{
    const json::value *value = settings.if_contains(key);
    if (!value || value->is_null())
        return otherwise;
    // Only JSON integers pass: 64.0 is refused, as is a number too large for int64_t, which the
    // parser stores as another type.
    if (!value->is_int64() || value->get_int64() < 1 || value->get_int64() > largest)
        throw ModelError(file.string() + ": \"" + std::string(key) +
                         "\" should be a whole number from 1 to " + std::to_string(largest) +
                         ". Choose another model.");
    return value->get_int64();
}

// Width and height of the latents.
int64_t readSampleSize(const fs::path &file)
{
    const json::object settings = readObject(file);
    requireKnown(file, settings, "act_fn", {"silu", "swish"}); // two names of one function
    requireKnown(file, settings, "flip_sin_to_cos", {true});
    requireKnown(file, settings, "freq_shift", {0});
    requireKnown(file, settings, "class_embed_type", {nullptr});
    requireKnown(file, settings, "resnet_time_scale_shift", {"default"});
    // At 8 pixels per latent, the limit of 512 means pictures of 4096 pixels a side.
    return readSize(file, settings, "sample_size", 64, 512);
}

// The settings of the noise as texts, as compiled models have them.
std::map<std::string, std::string> readNoise(const fs::path &file)
{
    const json::object settings = readObject(file);
    requireKnown(file, settings, "prediction_type", {"epsilon", "v_prediction"});
    requireKnown(file, settings, "beta_schedule", {"linear", "scaled_linear"});
    // Called for its check alone; the number itself goes on as text with the others.
    readSize(file, settings, "num_train_timesteps", 1000, 100'000);
    std::map<std::string, std::string> texts;
    // Strings are taken without their quotes and everything else as JSON, so the number 1000
    // becomes the text 1000.
    for (const auto &[key, value] : settings)
        texts[key] = value.is_string() ? std::string(value.get_string()) : json::serialize(value);
    return texts;
}

constexpr int64_t pixelsPerLatent = 8; // in both directions

AutoencoderConfig readAutoencoder(const fs::path &file)
{
    const json::object settings = readObject(file);
    requireKnown(file, settings, "act_fn", {"silu", "swish"});
    requireKnown(file, settings, "shift_factor", {nullptr});
    auto config = readPublishedConfig<AutoencoderConfig>(file);
    // Each block after the first doubles the scale: four entries give 1 << 3 = 8, while three
    // would give 4 and are refused.
    if (int64_t(1) << (config.blockOutChannels.size() - 1) != pixelsPerLatent)
        throw ModelError(file.string() +
                         ": makes pictures of another size than the other parts. Choose another model.");
    return config;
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
    // Layers count from 0, so for an XL network with 12 layers `states` is "hidden_states_10", and
    // layer 11 has no say.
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
    const int64_t size = readSampleSize(folder / "unet" / "config.json");
    const auto noise = readNoise(folder / "scheduler" / "scheduler_config.json");
    const auto autoencoder = readAutoencoder(folder / "vae" / "config.json");
    const int64_t pixels = size * pixelsPerLatent;
    UNetInputs inputs{.height = size, .width = size};

    StableDiffusionPipeline::Models models;
    // This one folder decides whether the model counts as XL, which also changes the layer that
    // the first text encoder gives.
    const bool isXl = exists(folder / "text_encoder_2");
    const auto addText = [&](std::unique_ptr<TextEncoder> &encoder, const std::string &number) {
        const auto text =
            readPublishedConfig<CLIPTextModelConfig>(folder / ("text_encoder" + number) / "config.json");
        // The diffusion network is written for these sizes, so the text encoders have to come
        // before it. With two of them the second call overwrites the first, and the sizes of
        // "text_encoder_2" count. Without a projection, the pooled vector is as wide as the text
        // model itself.
        inputs.tokens = text.maxLength;
        inputs.pooledWidth = text.projectionDim.value_or(text.modelDims);
        encoder = openTextEncoder(folder, number, text, isXl, options);
    };
    addText(models.textEncoder, "");
    if (isXl)
        addText(models.textEncoder2, "_2");

    ParameterFile unetWeights(folder / "unet" / weights);
    ModelSource unet = openNetwork(unetWeights, [&](Layers &layers) { writeUNet(layers, config, inputs); });
    // Has to be set before `unet` is moved into its Model, as the description goes along with it.
    unet.description.userFields = noise;
    logUnused(unetWeights);
    std::vector<Model> chunks;
    chunks.emplace_back(std::move(unet), options);
    models.unet = std::make_unique<Unet>(std::move(chunks));

    // Encoder and decoder share this file, and unused tensors are logged after both are written.
    // Logged earlier, the tensors of the decoder would look superfluous.
    ParameterFile autoencoderWeights(folder / "vae" / weights);
    const auto openCoder = [&](auto write) {
        ModelSource coder = openNetwork(autoencoderWeights,
                                        [&](Layers &layers) { write(layers, autoencoder, pixels, pixels); });
        // Both coders get the same factor, so decoding undoes the scaling of encoding. It is
        // written as text because numberField parses it from there.
        coder.description.userFields = {{"scaling_factor", std::to_string(autoencoder.scalingFactor)}};
        return Model(std::move(coder), options);
    };
    models.encoder = std::make_unique<Encoder>(openCoder(writeImageEncoder));
    models.decoder = std::make_unique<Decoder>(openCoder(writeImageDecoder));
    logUnused(autoencoderWeights);
    // `safetyChecker` stays null, so willCheckSafety is false for these models.
    return models;
}

} // namespace tindrel::compute

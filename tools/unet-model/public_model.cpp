#include "unet-model/public_model.h"

#include "sample-model/files.h"
#include "unet-model/open_weights.h"

namespace tindrel
{
namespace
{

namespace fs = std::filesystem;

constexpr auto unet = R"({
  "sample_size": 64, "in_channels": 4, "out_channels": 4,
  "block_out_channels": [320, 640, 1280], "layers_per_block": 2,
  "transformer_layers_per_block": [1, 2, 10], "attention_head_dim": [5, 10, 20], "cross_attention_dim": 2048,
  "down_block_types": ["DownBlock2D", "CrossAttnDownBlock2D", "CrossAttnDownBlock2D"],
  "up_block_types": ["CrossAttnUpBlock2D", "CrossAttnUpBlock2D", "UpBlock2D"],
  "addition_embed_type": "text_time", "addition_time_embed_dim": 256,
  "projection_class_embeddings_input_dim": 2816
}
)";

constexpr auto autoencoder = R"({
  "latent_channels": 4, "block_out_channels": [128, 256, 512, 512], "layers_per_block": 2,
  "scaling_factor": 0.13025
}
)";

constexpr auto firstText = R"({
  "architectures": ["CLIPTextModel"], "num_hidden_layers": 12, "hidden_size": 768, "num_attention_heads": 12
}
)";

constexpr auto secondText = R"({
  "architectures": ["CLIPTextModelWithProjection"], "num_hidden_layers": 32, "hidden_size": 1280,
  "num_attention_heads": 20, "projection_dim": 1280, "hidden_act": "gelu"
}
)";

constexpr auto scheduler = R"({
  "num_train_timesteps": 1000, "beta_start": 0.00085, "beta_end": 0.012, "beta_schedule": "scaled_linear",
  "prediction_type": "epsilon", "timestep_spacing": "trailing", "steps_offset": 1
}
)";

// The description, and weights for the networks that `write` makes of it.
template <typename Config, typename Write>
void writePart(const fs::path &folder, const char *description, const char *weights, Write write)
{
    create_directories(folder);
    writeFile(folder / "config.json", description);
    if (exists(folder / weights))
        return;
    const auto config = compute::readPublishedConfig<Config>(folder / "config.json");
    const fs::path growing = folder / "growing.safetensors";
    writeOpenWeights(growing, [&](compute::Layers &layers) { write(layers, config); });
    rename(growing, folder / weights);
}

} // namespace

void writePublicModel(const fs::path &folder)
{
    using namespace compute;
    constexpr int64_t pixels = 512, pooledWidth = 1280;
    constexpr auto weights = "diffusion_pytorch_model.fp16.safetensors",
                   textWeights = "model.fp16.safetensors";
    writePart<UNetConfig>(folder / "unet", unet, weights, [](Layers &layers, const UNetConfig &config) {
        writeUNet(layers, config, {.pooledWidth = pooledWidth});
    });
    writePart<AutoencoderConfig>(folder / "vae", autoencoder, weights,
                                 [](Layers &layers, const AutoencoderConfig &config) {
                                     writeImageEncoder(layers, config, pixels, pixels);
                                     writeImageDecoder(layers, config, pixels, pixels);
                                 });
    for (const auto &[number, description] : {std::pair("", firstText), std::pair("_2", secondText)}) {
        writePart<CLIPTextModelConfig>(folder / (std::string("text_encoder") + number), description,
                                       textWeights, writeTextModel);
        const fs::path tokenizer = folder / (std::string("tokenizer") + number);
        create_directories(tokenizer);
        writeFile(tokenizer / "merges.txt", "#version: 0.2\n");
        writeFile(tokenizer / "vocab.json",
                  R"({"a</w>": 1, "<|startoftext|>": 49406, "<|endoftext|>": 49407})");
    }
    create_directories(folder / "scheduler");
    writeFile(folder / "scheduler" / "scheduler_config.json", scheduler);
}

} // namespace tindrel

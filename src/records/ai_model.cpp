#include "records/ai_model.h"

#include "core/endpoints.h"

namespace tindrel
{
namespace
{

struct Entry {
    AIModel model;
    const char *displayName;
    QUrl Endpoints::*host;
    const char *path;
};

// In the order of the enumeration.
constexpr Entry catalogue[] = {
    {AIModel::stableDiffusionV1_5macOS, "Stable Diffusion 1.5", &Endpoints::content,
     "/ai/models/CoreMLModelsMacSD1-5.zip"},
    {AIModel::riffusionV1_0original, "Riffusion 1.0 GPU", &Endpoints::content,
     "/ai/models/Riff1-0-ORIGINAL.zip"},
    {AIModel::stableDiffusionV2_1macOS, "Stable Diffusion 2.1", &Endpoints::content,
     "/ai/models/StableDiffusion2-1MacOriginal.zip"},
    {AIModel::riffusionV1_0NeuralEngine, "Riffusion 1.0 Neural Engine", &Endpoints::content,
     "/ai/models/Riff1-0-ANE.zip"},
    {AIModel::stableDiffusionV2_1NeuralEngine, "2.1 Neural Engine", &Endpoints::content,
     "/ai/models/SD2-1-ANE.zip"},
    {AIModel::realESRGAN, "RealESRGAN", &Endpoints::content, "/ai/models/realesrgan512.mlmodelc.zip"},
    {AIModel::stableDiffusionV2_1OriginalIMG2, "2.1 Max", &Endpoints::content,
     "/ai/models/StableDiffusion2-1-Original-IMG2.zip"},
    {AIModel::stableDiffusionV2_1NeuralEngineIMG2, "2.1 Neural", &Endpoints::content,
     "/ai/models/StableDiffusion2-1-ANE-IMG2.zip"},
    {AIModel::stableDiffusionV2DepthOriginal, "2 Depth GPU", &Endpoints::content,
     "/ai/models/StableDiffusion2-depth-Original.zip"},
    {AIModel::stableDiffusionV2DepthANE, "2 Depth Neural Engine", &Endpoints::content,
     "/ai/models/StableDiffusion2-depth-ANE.zip"},
    {AIModel::stableDiffusionV2_1ControlnetCannyMax, "2.1 Canny Control Max", &Endpoints::content,
     "/ai/models/controlnet-sd21-canny-diffusers-gpu.zip"},
    {AIModel::stableDiffusionV2_1ControlnetScribbleMax, "2.1 Scribble Control Max OLD", &Endpoints::bucket,
     "/ai/models/controlnet-sd21-scribble-diffusers-gpu.zip"},
    {AIModel::stableDiffusionV2_1ControlnetHEDMax, "2.1 HED Control Max", &Endpoints::content,
     "/ai/models/controlnet-sd21-hed-diffusers-gpu.zip"},
    {AIModel::sd_2_ControlScribbleMax, "2.1 Scribble Control Max", &Endpoints::content,
     "/ai/models/sd-2-1-controlnet-scribble-canny-max.zip"},
    {AIModel::sd_2_ControlScribbleNeural, "2.1 Scribble Control Neural", &Endpoints::content,
     "/ai/models/sd-2-1-controlnet-scribble-canny-neural-2.zip"},
    {AIModel::sd_1_5_TemporalCannyMax, "1.5 Temporal Canny Control Max", &Endpoints::content,
     "/ai/models/sd-1-5-controlnet-temporal-canny-max.zip"},
    {AIModel::sd_2_1_PalettizedNeural, "2.1 Palettized Neural", &Endpoints::content,
     "/user/6EFE4BA9-43E1-44C9-B582-1E64B61C839D/zip/"
     "sd-2-1-base-palettized_split_einsum_v2.zip-536E2918-C8B4-4BE6-A0BE-28E9825D673A"},
    {AIModel::sd_2_1_PalettizedMax, "2.1 Palettized Max", &Endpoints::content,
     "/user/6EFE4BA9-43E1-44C9-B582-1E64B61C839D/zip/"
     "sd-2-1-base-palettized_original.zip-9154BCF0-B571-4D73-86BB-36F987903F08"},
    {AIModel::sd_2_1_ControlScribblePalettizedNeural, "2.1 Turbo Control [Neural]", &Endpoints::content,
     "/user/1A6EF4CE-9807-4AFC-9898-5D0CA3F75A6F/zip/"
     "sd-2-1-controlnet-scribble-palettized_6q-neural.zip-14A95548-31DC-4228-A495-2F25E04DAA4A"},
    {AIModel::sd_2_1_ControlScribblePalettizedMax, "2.1 Turbo Control [Max]", &Endpoints::content,
     "/user/1A6EF4CE-9807-4AFC-9898-5D0CA3F75A6F/zip/"
     "sd-2-1-controlnet-scribble-palettized_6q-original.zip-2B674138-87D4-4A12-974A-88271D62A4F1"},
    {AIModel::strovian_1_0_Max, "Strovian 1.0 [Max]", &Endpoints::content,
     "/user/1A6EF4CE-9807-4AFC-9898-5D0CA3F75A6F/zip/"
     "Strovian_1_1_MAX.zip-3B5FB2C0-D867-4776-8BFB-4BCAF1E24AFB"},
    {AIModel::strovian_1_0_Neural, "Strovian 1.0 [Neural]", &Endpoints::content, nullptr},
    {AIModel::brannow_2_2_Max, "Brannow Diffusion 2.2 Max", &Endpoints::brannow,
     "/ai/models/sd-turbo-1-0-0-max.zip"},
    {AIModel::brannow_2_2_Neural, "Brannow Diffusion 2.2 Neural", &Endpoints::brannow,
     "/ai/models/sd-turbo-1-0-0-neural.zip"},
    {AIModel::strovian_3_0_Max, "Strovian 3.0 Max", &Endpoints::content, "/ai/models/Strovian-3-0-MAX.zip"},
    {AIModel::strovian_3_0_Neural, "Strovian 3.0 Neural", &Endpoints::content,
     "/ai/models/Strovian-3-0-Neural.zip"},
    {AIModel::strovian_3_0_512x768_Max, "Strovian 3.0 512x768 Max", &Endpoints::content,
     "/ai/models/Strovian-3-0-512x768-MAX.zip"},
    {AIModel::strovian_3_0_512x1024_Max, "Strovian 3.0 512x1024 Max", &Endpoints::content,
     "/ai/models/Strovian-3-0-512x1024-MAX.zip"},
    {AIModel::strovian_3_0_768x512_Max, "Strovian 3.0 768x512 Max", &Endpoints::content,
     "/ai/models/Strovian-3-0-768x512-MAX.zip"},
    {AIModel::strovian_3_0_768x1024_Max, "Strovian 3.0 768x1024 Max", &Endpoints::content,
     "/ai/models/Strovian-3-0-768x1024-MAX.zip"},
    {AIModel::strovian_3_0_1024x512_Max, "Strovian 3.0 1024x512 Max", &Endpoints::content,
     "/ai/models/Strovian-3-0-1024x512-MAX.zip"},
    {AIModel::strovian_3_0_1024x512_Neural, "Strovian 3.0 1024x512 Neural", &Endpoints::content,
     "/ai/models/Strovian-3-0-1024x512-Neural.zip"},
    {AIModel::strovian_3_0_512x1024_Neural, "Strovian 3.0 512x1024 Neural", &Endpoints::content,
     "/ai/models/Strovian-3-0-512x1024-Neural.zip"},
};

constexpr bool isInOrder()
{
    for (size_t i = 0; i < std::size(catalogue); ++i) {
        if (size_t(catalogue[i].model) != i)
            return false;
    }
    return true;
}
static_assert(isInOrder());

} // namespace

QString displayNameOf(AIModel model)
{
    return catalogue[size_t(model)].displayName;
}

std::optional<QUrl> archiveURL(AIModel model)
{
    const Entry &entry = catalogue[size_t(model)];
    if (!entry.path)
        return std::nullopt;
    return QUrl((Endpoints::current().*entry.host).toString() + entry.path);
}

} // namespace tindrel

#pragma once

#include <boost/describe.hpp>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The sizes of networks with open weights. As JSON the fields are written "num_layers" and so on.
namespace tindrel::compute
{

struct CLIPTextModelConfig {
    int64_t numLayers = 23;
    int64_t modelDims = 1024;
    int64_t numHeads = 16;
    int64_t maxLength = 77;
    int64_t vocabSize = 49408;
    std::optional<int64_t> projectionDim; // without it, the pooled output is not projected
    std::string hiddenAct = "quick_gelu"; // or "gelu"

    bool operator==(const CLIPTextModelConfig &) const = default;
};
BOOST_DESCRIBE_STRUCT(CLIPTextModelConfig, (),
                      (numLayers, modelDims, numHeads, maxLength, vocabSize, projectionDim, hiddenAct))

// Lists have an entry for each level, the one with the largest images first; `upBlockTypes` begins with the
// deepest.
struct UNetConfig {
    int64_t inChannels = 4;
    int64_t outChannels = 4;
    int64_t convInKernel = 3;
    int64_t convOutKernel = 3;
    std::vector<int64_t> blockOutChannels{320, 640, 1280, 1280};
    std::vector<int64_t> layersPerBlock{2, 2, 2, 2};
    int64_t midBlockLayers = 2;
    std::vector<int64_t> transformerLayersPerBlock{1, 1, 1, 1};
    std::vector<int64_t> numAttentionHeads{5, 10, 20, 20};
    int64_t crossAttentionDim = 2048;
    int64_t normNumGroups = 32;
    std::vector<std::string> downBlockTypes{"CrossAttnDownBlock2D", "CrossAttnDownBlock2D",
                                            "CrossAttnDownBlock2D", "DownBlock2D"};
    std::vector<std::string> upBlockTypes{"UpBlock2D", "CrossAttnUpBlock2D", "CrossAttnUpBlock2D",
                                          "CrossAttnUpBlock2D"};
    std::optional<std::string> additionEmbedType; // "text_time": sees the pooled text and size values too
    std::optional<int64_t> additionTimeEmbedDim;
    std::optional<int64_t> projectionClassEmbeddingsInputDim;

    bool operator==(const UNetConfig &) const = default;
};
BOOST_DESCRIBE_STRUCT(UNetConfig, (),
                      (inChannels, outChannels, convInKernel, convOutKernel, blockOutChannels, layersPerBlock,
                       midBlockLayers, transformerLayersPerBlock, numAttentionHeads, crossAttentionDim,
                       normNumGroups, downBlockTypes, upBlockTypes, additionEmbedType, additionTimeEmbedDim,
                       projectionClassEmbeddingsInputDim))

struct AutoencoderConfig {
    int64_t inChannels = 3;
    int64_t outChannels = 3;
    int64_t latentChannelsOut = 8; // of the encoder: means and logarithms of variances
    int64_t latentChannelsIn = 4;
    std::vector<int64_t> blockOutChannels{128, 256, 512, 512};
    int64_t layersPerBlock = 2;
    int64_t normNumGroups = 32;
    float scalingFactor = 0.18215F;

    bool operator==(const AutoencoderConfig &) const = default;
};
BOOST_DESCRIBE_STRUCT(AutoencoderConfig, (),
                      (inChannels, outChannels, latentChannelsOut, latentChannelsIn, blockOutChannels,
                       layersPerBlock, normNumGroups, scalingFactor))

// Every field that isn't optional must be there. Throws ModelError, which names the key.
template <typename Config>
Config configFromJson(std::string_view text);
template <typename Config>
std::string toJson(const Config &config);

// Reads the "config.json" that the hub's repositories have beside each weight file.
template <typename Config>
Config readPublishedConfig(const std::filesystem::path &file);

} // namespace tindrel::compute

#include "compute/weights/networks.h"

#include "compute/error.h"
#include "compute/model.h"

#include <fstream>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace tindrel::compute
{

namespace
{

// What a network of these sizes asks for.
int64_t parameterCount(const std::function<void(Layers &)> &write)
{
    // The callback multiplies the sides of each requested shape, adds the product to `count`, and
    // returns a constant with an empty tensor reference. A parameter that is asked for twice
    // counts twice.
    int64_t count = 0;
    ProgramBuilder program;
    Layers layers(program, [&](const std::string &, const Shape &shape) {
        int64_t size = 1;
        for (const int64_t side : shape)
            size *= side;
        count += size;
        return program.constant("weight", {{"fp16", shape}, {}});
    });
    write(layers);
    return count;
}

// Gives the message of a ModelError, or "none" if nothing was thrown. Other exceptions pass
// through and fail the test.
std::string failureOf(const std::function<void()> &work)
{
    try {
        work();
    } catch (const ModelError &error) {
        return error.what();
    }
    return "none";
}

// Fields not named here keep their defaults, such as a crossAttentionDim of 2048. Three levels, so
// each list has three entries.
const UNetConfig xlConfig{
    .blockOutChannels = {320, 640, 1280},
    .layersPerBlock = {2, 2, 2},
    .transformerLayersPerBlock = {1, 2, 10},
    .numAttentionHeads = {5, 10, 20},
    .downBlockTypes = {"DownBlock2D", "CrossAttnDownBlock2D", "CrossAttnDownBlock2D"},
    .upBlockTypes = {"CrossAttnUpBlock2D", "CrossAttnUpBlock2D", "UpBlock2D"},
    .additionEmbedType = "text_time",
    .additionTimeEmbedDim = 256,
    .projectionClassEmbeddingsInputDim = 2816,
};

} // namespace

TEST(OpenNetworks, HaveAsManyParametersAsThePublishedOnes)
{
    const auto unet = [](const UNetConfig &config, int64_t pooledWidth) {
        return parameterCount(
            [&](Layers &layers) { writeUNet(layers, config, {.pooledWidth = pooledWidth}); });
    };
    const auto text = [](const CLIPTextModelConfig &config) {
        return parameterCount([&](Layers &layers) { writeTextModel(layers, config); });
    };
    // The totals are exact, so a single missing bias or a wrong width shows up.
    EXPECT_EQ(unet(xlConfig, 1280), 2'567'463'684);
    EXPECT_EQ(unet({.crossAttentionDim = 768}, 0), 859'520'964);
    // 12 layers of 7'087'872, token embeddings of 49408 × 768, positions of 77 × 768 and a last
    // norm of 2 × 768 make this sum.
    EXPECT_EQ(text({.numLayers = 12, .modelDims = 768, .numHeads = 12}), 123'060'480);
    EXPECT_EQ(text({.numLayers = 32, .modelDims = 1280, .numHeads = 20, .projectionDim = 1280}), 694'659'840);
    // Both halves are written into one program, so the number is their sum.
    EXPECT_EQ(parameterCount([](Layers &layers) {
                  writeImageEncoder(layers, {}, 512, 512);
                  writeImageDecoder(layers, {}, 512, 512);
              }),
              83'653'863);
}

TEST(OpenNetworks, RefuseSizesThatMakeNone)
{
    // `config` comes by value, so each change spoils a copy and xlConfig stays as it is for the
    // next line. The type of the copy chooses the network to write.
    const auto refuses = [](auto change, auto config) {
        change(config);
        return failureOf([&] {
                   parameterCount([&](Layers &layers) {
                       if constexpr (std::is_same_v<decltype(config), UNetConfig>)
                           writeUNet(layers, config, {.pooledWidth = 1280});
                       else
                           writeImageDecoder(layers, config, 512, 512);
                   });
               }) != "none";
    };
    // The unchanged sizes must pass; otherwise the refusals below would prove nothing about the
    // one change each makes.
    EXPECT_FALSE(refuses([](UNetConfig &) {}, xlConfig));
    EXPECT_TRUE(refuses([](UNetConfig &c) { c.blockOutChannels.clear(); }, xlConfig));
    // Leaves two entries for three levels.
    EXPECT_TRUE(refuses([](UNetConfig &c) { c.numAttentionHeads.pop_back(); }, xlConfig));
    // 1280 channels can't be split among 19 heads: 7 would remain.
    EXPECT_TRUE(refuses([](UNetConfig &c) { c.numAttentionHeads = {5, 10, 19}; }, xlConfig));
    // 320 channels don't divide into 7 groups either.
    EXPECT_TRUE(refuses([](UNetConfig &c) { c.normNumGroups = 7; }, xlConfig));
    // The "text_time" addition is still asked for, but the width of its embedding is gone.
    EXPECT_TRUE(refuses([](UNetConfig &c) { c.additionTimeEmbedDim.reset(); }, xlConfig));
    // 7 isn't twice the 4 latent channels.
    EXPECT_TRUE(refuses([](AutoencoderConfig &c) { c.latentChannelsOut = 7; }, AutoencoderConfig()));
    EXPECT_TRUE(refuses([](AutoencoderConfig &c) { c.blockOutChannels.clear(); }, AutoencoderConfig()));
    EXPECT_NE(failureOf([] {
                  parameterCount([](Layers &layers) { writeTextModel(layers, {.hiddenAct = "relu"}); });
              }),
              "none");
}

TEST(ModelConfigs, TravelAsJson)
{
    EXPECT_EQ(configFromJson<UNetConfig>(toJson(xlConfig)), xlConfig);
    EXPECT_EQ(configFromJson<AutoencoderConfig>(toJson(AutoencoderConfig())), AutoencoderConfig());
    const std::string text = toJson(CLIPTextModelConfig());
    // The keys follow the order in which the struct is described.
    EXPECT_THAT(text, testing::StartsWith(R"({"num_layers":23,"model_dims":1024)"));
    EXPECT_THAT(text, testing::Not(testing::HasSubstr("projection_dim")));
    std::string changed = toJson(UNetConfig());
    // Both names have 16 characters, so only the key changes. The field has a default, yet its
    // absence must be an error.
    changed.replace(changed.find("mid_block_layers"), 16, "something_else__");
    EXPECT_THAT(failureOf([&] { configFromJson<UNetConfig>(changed); }),
                testing::HasSubstr("mid_block_layers"));
    // in_channels is described first, so the string in place of a number is met before the missing
    // keys.
    EXPECT_NE(failureOf([] { configFromJson<AutoencoderConfig>(R"({"in_channels": "3"})"); }), "none");
}

TEST(ModelConfigs, AreReadAsTheHubPublishesThem)
{
    const std::filesystem::path file = std::filesystem::temp_directory_path() / "tindrel_config.json";
    // The stream is a temporary that closes at the end of the statement, so the text is on disk
    // before it is read. Each call replaces the former content.
    const auto write = [&](const char *text) { std::ofstream(file) << text; };
    write(
        R"({"sample_size": 64, "in_channels": 4, "block_out_channels": [320, 640, 1280], "layers_per_block": 2,
        "transformer_layers_per_block": [1, 2, 10], "attention_head_dim": [5, 10, 20], "num_attention_heads": null,
        "cross_attention_dim": 2048, "mid_block_type": "UNetMidBlock2DCrossAttn",
        "down_block_types": ["DownBlock2D", "CrossAttnDownBlock2D", "CrossAttnDownBlock2D"],
        "up_block_types": ["CrossAttnUpBlock2D", "CrossAttnUpBlock2D", "UpBlock2D"],
        "addition_embed_type": "text_time", "addition_time_embed_dim": 256,
        "projection_class_embeddings_input_dim": 2816})");
    // Covers a number spread over the levels, a null head count that falls back to
    // "attention_head_dim", unknown keys, and a default kept for the absent "norm_num_groups".
    EXPECT_EQ(readPublishedConfig<UNetConfig>(file), xlConfig);
    write(R"({"latent_channels": 4, "block_out_channels": [128, 256, 512, 512], "scaling_factor": 0.13025})");
    EXPECT_EQ(readPublishedConfig<AutoencoderConfig>(file), (AutoencoderConfig{.scalingFactor = 0.13025F}));

    // Every text model names a width to project to, also one that doesn't project.
    for (const auto &[kind, width] :
         {std::pair("CLIPTextModel", std::optional<int64_t>()),
          std::pair("CLIPTextModelWithProjection", std::optional<int64_t>(768))}) {
        std::ofstream(file) << R"({"architectures": [")" << kind << R"("], "hidden_size": 768,
            "num_hidden_layers": 12, "num_attention_heads": 12, "projection_dim": 768})";
        EXPECT_EQ(readPublishedConfig<CLIPTextModelConfig>(file).projectionDim, width);
    }
    // "block_out_channels" is the first key that the UNet can't do without, so the message names
    // it.
    write("{}");
    EXPECT_THAT(failureOf([&] { readPublishedConfig<UNetConfig>(file); }),
                testing::HasSubstr("block_out_channels"));
    std::filesystem::remove(file);
}

} // namespace tindrel::compute

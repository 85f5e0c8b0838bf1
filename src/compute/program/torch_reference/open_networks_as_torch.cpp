#include "compute/program/small_program.h"
#include "compute/program/torch_reference/torch_image_model.h"
#include "compute/program/torch_reference/torch_unet.h"
#include "compute/weights/open_network.h"
#include "unet-model/open_weights.h"

using namespace tindrel;
using namespace tindrel::compute;
using torch::Numbers;

namespace
{

// Runs networks with made-up weights in a published file, and compares what comes out with what Torch
// computes.
class OpenNetworksSameAsTorch : public testing::Test
{
protected:
    const std::filesystem::path file =
        std::filesystem::temp_directory_path() /
        (std::string(testing::UnitTest::GetInstance()->current_test_info()->name()) + ".safetensors");
    void TearDown() override { std::filesystem::remove(file); }

    Model open(const std::function<void(Layers &)> &network) const
    {
        writeOpenWeights(file, network, "F32");
        ParameterFile weights(file);
        return Model(openNetwork(weights, network), {.reducedPrecision = false});
    }

    static Tensor tensor(const Numbers &numbers) { return {numbers.shape, numbers.values}; }
};

TEST_F(OpenNetworksSameAsTorch, UnetsThatSeeSizesAndThePooledText)
{
    const UNetConfig config{.blockOutChannels = {32, 64, 96},
                            .layersPerBlock = {2, 2, 2},
                            .transformerLayersPerBlock = {1, 2, 3},
                            .numAttentionHeads = {1, 2, 3},
                            .crossAttentionDim = 24,
                            .downBlockTypes = {"DownBlock2D", "CrossAttnDownBlock2D", "CrossAttnDownBlock2D"},
                            .upBlockTypes = {"CrossAttnUpBlock2D", "CrossAttnUpBlock2D", "UpBlock2D"},
                            .additionEmbedType = "text_time",
                            .additionTimeEmbedDim = 8,
                            .projectionClassEmbeddingsInputDim = 20 + 6 * 8};
    Model unet = open([&](Layers &layers) {
        writeUNet(layers, config, {.height = 8, .width = 12, .tokens = 7, .pooledWidth = 20, .type = "fp32"});
    });
    const Numbers sample = torch::normals({1, 4, 8, 12}, 1), context = torch::normals({1, 7, 24}, 2);
    const Numbers text = torch::normals({1, 20}, 3), ids{{1, 6}, {64, 96, 0, 0, 64, 96}}, time{{1}, {499}};
    const Numbers expected =
        torch::Unet({{32, 64, 96}, {0, 2, 3}, {1, 2, 3}, 8}).run(sample, time, context, text, ids);
    const Numbers turned = torch::transpose(context, {0, 2, 1});
    const NamedTensors result = unet.predict({{"sample", tensor(sample)},
                                              {"timestep", tensor(time)},
                                              {"encoder_hidden_states", {{1, 24, 1, 7}, turned.values}},
                                              {"text_embeds", tensor(text)},
                                              {"time_ids", tensor(ids)}});
    expectNear(result.at("noise_pred"), tensor(expected), 2e-4F);
}

TEST_F(OpenNetworksSameAsTorch, Autoencoders)
{
    const AutoencoderConfig config{.blockOutChannels = {16, 32, 48}, .normNumGroups = 8};
    const Numbers image = torch::normals({1, 3, 16, 24}, 1), latents = torch::normals({1, 4, 4, 6}, 2);
    Model encoder = open([&](Layers &layers) { writeImageEncoder(layers, config, 16, 24); });
    expectNear(encoder.predict({{"z", tensor(image)}}).at("latent"),
               tensor(torch::encodeImage(image, config.blockOutChannels, 8)), 2e-4F);
    Model decoder = open([&](Layers &layers) { writeImageDecoder(layers, config, 16, 24); });
    expectNear(decoder.predict({{"z", tensor(latents)}}).at("image"),
               tensor(torch::decodeImage(latents, config.blockOutChannels, 8)), 2e-4F);
}

TEST_F(OpenNetworksSameAsTorch, TextModels)
{
    const std::vector<int64_t> tokens{40, 3, 17, 49, 5, 5};
    const Tensor ids{{1, 6}, {tokens.begin(), tokens.end()}};
    for (const int64_t projection : {0, 12}) {
        CLIPTextModelConfig config{
            .numLayers = 3, .modelDims = 32, .numHeads = 4, .maxLength = 6, .vocabSize = 50};
        if (projection > 0)
            config.projectionDim = projection;
        Model model = open([&](Layers &layers) { writeTextModel(layers, config); });
        const NamedTensors result = model.predict({{"input_ids", ids}});
        const torch::TextStates expected = torch::readText(tokens, 50, 32, 3, 4, projection);
        for (size_t i = 0; i < 3; i++)
            expectNear(result.at("hidden_states_" + std::to_string(i)), tensor(expected.hidden[i]), 1e-4F);
        expectNear(result.at("last_hidden_state"), tensor(expected.last), 1e-4F);
        expectNear(result.at("pooled_outputs"), tensor(expected.pooled), 1e-4F);
    }
}

// The same network and weights, as a compiled folder and as open weights.
TEST_F(OpenNetworksSameAsTorch, AreTheSameNetworkWhenCompiled)
{
    const UnetForm form{.channels = 32, .contextSize = 48, .height = 8, .width = 8};
    const std::filesystem::path folder = std::filesystem::path(file).replace_extension(".mlmodelc");
    writeUnet(folder, form);
    const auto network = [&](Layers &layers) { writeUNet(layers, configOf(form), inputsOf(form)); };
    writeOpenWeights(file, network);
    ParameterFile weights(file);
    const Numbers sample = torch::normals({2, 4, 8, 8}, 1), context = torch::normals({2, 48, 1, 77}, 2);
    const NamedTensors inputs{{"sample", tensor(sample)},
                              {"timestep", {{2}, {999, 20}}},
                              {"encoder_hidden_states", tensor(context)}};
    EXPECT_EQ(Model(openNetwork(weights, network)).predict(inputs), Model(folder).predict(inputs));
    std::filesystem::remove_all(folder);
}

} // namespace
